/*
 * Fills a test service with a guild, a long dialog and many dialogs, then checks what a client
 * gets over HTTP and a live connection. Later counts include what earlier steps made.
 */
import { expect, test } from "vitest";
import type { CursorPage, Dialog, DmMessage, GuildMember } from "../../src/core/records";
import { sharedTestService } from "../aServiceForEachTest.testing";
import { changeStatuses, fillDialog, fillDialogList, fillGuild } from "./crowds";

const running = sharedTestService();

test("a guild and dialogs are filled for those who look at them", async () => {
  const [anna, boris] = await running.people("Анна", "Борис");
  const { id: guildId } = await anna.post<{ id: number }>("/guilds", { name: "Сад" });
  const { id: dialogId } = await anna.post<Dialog>(`/dm/dialog/${boris.id}`);
  const people = fillGuild(running.service, guildId, 40);
  // The 40 new members and Anna, who made the guild.
  expect(await anna.get<GuildMember[]>(`/guilds/${guildId}/members`)).toHaveLength(41);
  await fillDialog(running.service, dialogId, 120);
  const { items } = await anna.get<CursorPage<DmMessage>>(`/dm/${dialogId}`);
  // The last place is 119, and 119 % 40 is 39, so it carries a picture.
  expect(items.at(-1)).toMatchObject({ attachments: [{ category: "image" }] });
  fillDialogList(running.service, anna.id, 60);
  // 60 new dialogs and the one with Boris.
  expect(await anna.get("/dm?limit=200")).toMatchObject({ items: { length: 61 }, hasMore: false });

  const live = await anna.connect();
  const { userIds } = await live.next<{ userIds: number[] }>("users.online");
  // Places 0, 4, 8 and so on stay offline: 30 of 40 appear, and Anna makes 31.
  expect(userIds).toHaveLength(31);
  const stop = changeStatuses(running.service, people, 1000);
  // Somebody online becomes idle in the first round and dnd in the second.
  for (const status of ["idle", "dnd"]) {
    await live.next("user.status", (told: { status: string }) => told.status === status);
  }
  stop();
});
