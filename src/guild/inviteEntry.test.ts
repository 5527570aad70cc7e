/*
 * Takes one invitation through a refused join, a reload that clears the error, and a join that
 * gives 7, then leaves while another join is under way, whose result must be null.
 */
import { expect, test } from "vitest";
import { fakeService, refused } from "../core/api/fakeService.testing";
import { createInviteEntry } from "./inviteEntry";

test("whoever leaves the page while he is let in is not led to the guild", async () => {
  const service = fakeService({
    "GET /invites/info/abc": { guild: { name: "Сад" } },
    "POST /invites/join/abc": refused(500, ""),
  });
  // start has to come before join, which gives a guild's id only while the page counts as open.
  const { getState: entry } = createInviteEntry("abc");
  const leave = entry().start();
  expect(await entry().join()).toBeNull();
  expect(entry().error).toBe("Сервис не отвечает. Попробуйте ещё раз.");
  await entry().load();
  expect(entry()).toMatchObject({ error: null, guildName: "Сад" });

  service.answers["POST /invites/join/abc"] = { guildId: 7 };
  expect(await entry().join()).toBe(7);
  const joining = entry().join();
  leave();
  expect(await joining).toBeNull();
});
