/*
 * Sends part of an upload over a raw socket and checks that the refusal comes before the rest, and
 * that the same connection then serves another request.
 */
import { once } from "node:events";
import { connect } from "node:net";
import { expect, test, vi } from "vitest";
import { sharedTestService } from "../aServiceForEachTest.testing";

const running = sharedTestService();

test("whoever is refused on the way of a long upload still hears why", async () => {
  const socket = connect(Number(new URL(running.origin).port), "127.0.0.1");
  await once(socket, "connect");
  // Only setTimeout is faked: the socket works on in real time while a minute of the service's
  // timers passes below.
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  const head = "POST /api/users/me/avatar HTTP/1.1\r\nHost: velmora\r\nContent-Length: 4\r\n\r\n";
  socket.write(`${head}ab`);
  await once(socket, "data");
  await vi.advanceTimersByTimeAsync(60_000);
  vi.useRealTimers();
  // The connection stands: the rest is taken, and the next request answered.
  socket.write("cdGET /api/auth/me HTTP/1.1\r\nHost: velmora\r\n\r\n");
  const [answer] = (await once(socket, "data")) as [Buffer];
  expect(String(answer)).toContain("401 Unauthorized");
  socket.destroy();
});
