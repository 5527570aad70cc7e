/*
 * Tests the limits of the gateway over real connections: what may be sent as an event, and what
 * becomes of a connection that asks for another protocol.
 */
import { once } from "node:events";
import { connect } from "node:net";
import { expect, test } from "vitest";
import { startTestService } from "../aService.testing";
import { sharedTestService } from "../aServiceForEachTest.testing";

const running = sharedTestService();

test("texts may be long, and whoever sends a million records instead is let go", async () => {
  const [anna, boris] = await running.people("Анна", "Борис");
  const [hers, his] = [await anna.connect(), await boris.connect()];
  // About 3,000,000 bytes, less than `LARGEST_EVENT`: it is `isMostlyText` that ends this
  // connection, not the size.
  his.emit("channel.read", { channelId: Array.from({ length: 1_000_000 }, () => ({})) });
  await his.ended;
  const content = 'Она сказала: "да".\n'.repeat(50_000);
  // The refusal comes from the handler, so the long text got through.
  expect(await hers.ask("message.send", { channelId: 1, content })).toEqual({
    error: "Не найдено.",
  });
});

test("a connection that wants to speak otherwise is closed, and keeps no service from ending", async () => {
  const service = await startTestService();
  const socket = connect(Number(new URL(service.origin).port), "127.0.0.1");
  const request = "GET /api/auth/me HTTP/1.1\r\nHost: velmora\r\n";
  socket.write(`${request}\r\n`);
  // The upgrade must not be the first request on its connection.
  await once(socket, "data");
  socket.write(`${request}Connection: Upgrade\r\nUpgrade: h2c\r\n\r\n`);
  await once(socket, "close");
  await expect(service.close()).resolves.toBeUndefined();
});
