/*
 * Walks game requests through their whole life against one test service: Anna asks, staff reject
 * or approve, and Boris sees the resulting catalogue. The steps share state, so each expectation
 * rests on the calls before it.
 */
import { expect, test } from "vitest";
import type { GameRequest } from "../../src/core/records";
import { sharedTestService } from "../aServiceForEachTest.testing";

const running = sharedTestService();

test("users ask for games, staff decide, and clients learn the result", async () => {
  const [anna, boris] = await running.people("Анна", "Борис");
  const admin = await running.person("Ада", { staff: true });
  const ask = (name: string, steamUrl?: string) =>
    anna.post<GameRequest>("/games/requests", { name, steamUrl });
  const [first, second] = [await ask("Первая"), await ask("Вторая", "https://store.example/2")];
  // Three refusals: a blank name without a link, a link whose protocol is not http or https, and a
  // text that is no URL at all.
  for (const [name, link] of [[" "], ["Третья", "javascript:alert(1)"], ["Четвёртая", "2"]]) {
    await expect(ask(name!, link)).rejects.toMatchObject({ status: 400 });
  }
  // Newest first, and neither refused attempt nor blank name has left a row behind.
  expect(await anna.get("/games/requests")).toEqual([second, first]);
  expect(await boris.get("/games/requests")).toEqual([]);

  const path = "/admin/game-requests";
  expect(await admin.get(path)).toHaveLength(2);
  await admin.post(`${path}/${first.id}/reject`, { note: "Нет такой" });
  const approve = ({ id }: GameRequest) =>
    admin.post(`${path}/${id}/approve`, { exe: "second.exe", name: "" });
  // The empty name in the approval makes the requested one, "Вторая", the approved name.
  await approve(second);
  // The first request is already rejected, and a decided request cannot be decided again.
  await expect(approve(first)).rejects.toMatchObject({ status: 409 });
  expect(await admin.get(`${path}?status=all`)).toMatchObject([
    {
      status: "approved",
      approvedName: "Вторая",
      approvedExe: "second.exe",
      user: { id: anna.id },
    },
    { status: "rejected", moderatorNote: "Нет такой" },
  ]);
  const [game] = await boris.get<{ id: number }[]>("/games");
  expect(game).toMatchObject({ name: "Вторая", exe: "second.exe", active: true });
  const steamUrl = null;
  await admin.patch(`/admin/games/${game!.id}`, { name: "Другая", exe: "other.exe", steamUrl });
  expect(await boris.get("/games")).toMatchObject([{ name: "Другая", exe: "other.exe" }]);
  await admin.delete(`/admin/games/${game!.id}`);
  expect(await boris.get("/games")).toEqual([]);
});
