/*
 * Creates links from typed lifetimes and checks the request that goes out, or the error shown in
 * its place.
 */
import { expect, test } from "vitest";
import { fakeService } from "../../core/api/fakeService.testing";
import { createInvitation } from "./invitation";

// "90.5" is cut to 90. "1:30" is no number and "0.5" is under a minute, so both stop before the
// request.
test.each([
  ["90.5", [{ expiresInMinutes: 90, maxUses: 0 }]],
  ["", [{ maxUses: 0 }]],
  ["0.5", []],
  ["1:30", []],
  ["-50", []],
])("a link for %j minutes never lasts longer than it says", async (durationMinutes, bodies) => {
  const service = fakeService({ "POST /invites/1/create": { code: "код" } });
  const invitation = createInvitation({ guildId: 1, onLink() {} });
  invitation.setState({ durationMinutes });
  await invitation.getState().createLink();
  expect(service.bodies).toEqual(bodies);
  expect(invitation.getState().error === null).toBe(bodies.length > 0);
});
