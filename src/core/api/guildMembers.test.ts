/*
 * Follows one guild's members through the shared reading as a single sequence, in which the number
 * of requests in `asked` shows whether a reading was used again or made anew. Each step builds on
 * the reading that the one before it left behind.
 */
import { expect, test, vi } from "vitest";
import { fakeService, refused } from "./fakeService.testing";
import { getGuildMembers, justReadMembers } from "./guildMembers";

test("one reading of the members does for everybody who asks, until they may have changed", async () => {
  const service = fakeService({ "GET /guilds/1/members": refused(500) });
  const justRead = () => getGuildMembers(1, Date.now() - 5000);
  await expect(justRead()).rejects.toMatchObject({ response: { status: 500 } });
  service.answers["GET /guilds/1/members"] = [{ id: 10 }];
  const [first, second] = await Promise.all([justRead(), justRead()]);
  expect(second).toBe(first);
  // One failed request and one shared by both callers; a failure that was kept would have rejected
  // these two as well.
  expect(service.asked).toHaveLength(2);

  service.answers["GET /guilds/1/members"] = [{ id: 10 }, { id: 11 }];
  expect(await getGuildMembers(1, Date.now())).toHaveLength(2);
  expect(await justRead()).toHaveLength(2);
  expect(service.asked).toHaveLength(3);

  expect(await justReadMembers(1), "at once").toHaveLength(2);
  const hourAgo = Date.now() - 3_600_000;
  vi.spyOn(Date, "now").mockReturnValue(hourAgo);
  // The kept reading now seems to begin an hour ahead. It is later than `since`, and is passed
  // over only because it is later than the present, too.
  await getGuildMembers(1, hourAgo);
  expect(service.asked, "also after the clock was set back").toHaveLength(4);
  vi.spyOn(Date, "now").mockReturnValue(hourAgo + 5000);
  // An age of exactly 5000 ms is already too old.
  expect(justReadMembers(1)).toBeNull();
});
