/*
 * Starts whole services and watches how they behave at the edges: a port already taken, events
 * that change nothing lasting, a receiver that stops reading, and a shutdown amid open
 * connections. The tests start services of their own, because they spy on them, flood them or
 * close them. What they start they also close at the end.
 */
import { once } from "node:events";
import { connect } from "node:net";
import { expect, test, vi } from "vitest";
import { startTestService } from "./aService.testing";
import { CannotStart } from "./kernel/cannotStart";

test("a taken port is told with the way out", async () => {
  const first = await startTestService();
  const port = Number(new URL(first.origin).port);
  // The rejection is turned into a value, so that its class and its text can both be checked.
  const refusal: unknown = await startTestService({ port }).catch((error: unknown) => error);
  expect(refusal).toBeInstanceOf(CannotStart);
  expect(String(refusal)).toContain("is taken by another program. Choose another one in PORT");
  await first.close();
});

test("what happens in passing does not have the world written", async () => {
  const running = await startTestService();
  const live = await (await running.person("Анна")).connect();
  const changed = vi.spyOn(running.service, "changed");
  for (const event of ["dm.leave", "voice.leave"]) {
    await live.ask(event, { dialogId: 1, channelId: 1 });
  }
  expect(changed).not.toHaveBeenCalled();
  // The counterpart: an event that does report a change shows that the spy would have noticed one.
  await live.ask("presence.heartbeat");
  expect(changed).toHaveBeenCalledOnce();
  await running.close();
});

test("who takes nothing of what he is sent is let go before it fills the memory", async () => {
  const running = await startTestService();
  const [anna, boris] = await running.people("Анна", "Борис");
  const slow = await anna.connect();
  await boris.connect();
  // 8 times 4,000,000 characters make 32 million for one connection.
  for (let time = 0; time < 8; time += 1) {
    running.service.gateway.toUser(anna.id, "news", "x".repeat(4_000_000));
  }
  await slow.ended;
  expect(running.service.gateway.connectedUserIds()).toEqual(new Set([boris.id]));
  await running.close();
});

test("it ends at once, whoever is still connected or in the middle of a request", async () => {
  const running = await startTestService();
  await (await running.person("Анна")).connect();
  const port = Number(new URL(running.origin).port);
  const lines = [
    "",
    "POST /api/auth/login HTTP/1.1\r\nHost: velmora\r\nContent-Length: 9\r\n\r\n{",
    // A computer that has fallen asleep answers nothing, not even a farewell.
    "GET /socket.io/?EIO=4&transport=websocket HTTP/1.1\r\nHost: velmora\r\nConnection: Upgrade\r\n" +
      "Upgrade: websocket\r\nSec-WebSocket-Version: 13\r\nSec-WebSocket-Key: AAAAAAAAAAAAAAAAAAAAAA==\r\n\r\n",
  ];
  // The three are a connection that says nothing, a request that promised 9 bytes and sent one,
  // and a websocket that never answers.
  const ends = lines.map(async (line) => {
    const socket = connect(port, "127.0.0.1");
    await once(socket, "connect");
    socket.write(line);
    // Unread data could hold back the "close" that is awaited below.
    socket.resume();
    return once(socket, "close");
  });
  // One more round shows that the service has taken them.
  await running.person("Борис");
  await running.close();
  expect(await Promise.all(ends)).toHaveLength(lines.length);
});
