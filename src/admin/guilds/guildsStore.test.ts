/*
 * Drives the guilds store with a hand-moved clock and a fake service. It checks that quick typing
 * ends in one search, and that changes to two guilds run side by side without affecting each
 * other.
 */
import { expect, test } from "vitest";
import { aClock, settled } from "../../core/aClock.testing";
import { fakeService, refused } from "../../core/api/fakeService.testing";
import type { AdminGuild } from "../../core/records";
import { createGuilds } from "./guildsStore";

const aGuild = (id: number): AdminGuild => ({
  id,
  name: `Сад ${id}`,
  isOfficial: false,
  isPro: false,
  isPublic: true,
  memberCount: 1,
});

test("a burst of typing is one search, and each guild is changed on its own", async () => {
  const service = fakeService({ "GET /admin/guilds?query=sad": [aGuild(1), aGuild(2)] });
  const { clock, pass } = aClock();
  const guilds = createGuilds(clock).getState;
  for (const text of ["s", "sa", "sad "]) {
    guilds().type(text);
    // Shorter than the pause of 300, so each new text puts the search off again.
    pass(200);
  }
  // 200 and 100 make the full pause after the last text.
  pass(100);
  await settled();
  expect(service.asked).toEqual(["GET /admin/guilds?query=sad"]);

  service.answers["DELETE /admin/guilds/1"] = refused(409, "Не сейчас.");
  const [first, second] = guilds().found.getState().value;
  void guilds().toggleOfficial(second!);
  // The same guild is still being changed, so this press sends nothing: one search, one switch and
  // one deletion make three requests.
  void guilds().toggleOfficial(second!);
  void guilds().deleteGuild(first!.id);
  expect([...guilds().running]).toEqual([2, 1]);
  await settled();
  expect(service.asked).toHaveLength(3);
  // The refused deletion leaves the first guild in the list, and the switch shows on the second.
  expect(guilds().found.getState().value).toMatchObject([
    { isOfficial: false },
    { isOfficial: true },
  ]);
  expect(guilds().error).toBe("Не сейчас.");
});
