/*
 * Checks over HTTP that requests for games are validated and listed per user, and that a client's
 * report reaches the system log without an account. Both tests use one shared service.
 */
import { expect, test } from "vitest";
import { newClient } from "../testing";
import { sharedTestService } from "../testServices";
import { systemLog } from "./systemLog";

const running = sharedTestService();

test("users ask for games, with links that staff can follow safely", async () => {
  const [anna, boris] = await running.people("Анна", "Борис");
  const ask = (name: string, steamUrl?: string) => anna.post("/games/requests", { name, steamUrl });
  await ask("Первая");
  expect(await ask("Вторая", "https://store.example/2")).toMatchObject({
    requestedName: "Вторая",
    requestedSteamUrl: "https://store.example/2",
    status: "pending",
    user: { id: anna.id },
  });
  // A blank name, a link with a script scheme and a link that is no address are each refused.
  for (const [name, link] of [[" "], ["Третья", "javascript:alert(1)"], ["Четвёртая", "2"]]) {
    await expect(ask(name!, link)).rejects.toMatchObject({ status: 400 });
  }
  // The array must match in length too, so this also shows that the refused requests left nothing
  // behind. The latest comes first.
  expect(await anna.get("/games/requests")).toMatchObject([
    { requestedName: "Вторая" },
    { requestedName: "Первая" },
  ]);
  expect(await boris.get("/games/requests")).toEqual([]);
});

test("clients report their troubles without being signed in", async () => {
  const report = {
    level: "error",
    source: "ui",
    type: "unhandled_promise",
    message: "x".repeat(5000),
    meta: { guildId: 5 },
    url: "http://localhost/",
    userAgent: "test",
  };
  await newClient(running.origin).post("/telemetry/client", report);
  // A message of 5000 characters is cut to 2000. The log must hold this single entry, so an
  // earlier test that writes to it would break the match.
  expect(systemLog(running.service.world).all()).toMatchObject([
    { level: "error", message: "x".repeat(2000), context: { meta: { guildId: 5 } } },
  ]);
});
