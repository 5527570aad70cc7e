/*
 * Tests the two-factor store against a fake service and a signed-in session. Each test starts from
 * a card whose setup has already begun, types a code by writing `otp` into the store, confirms,
 * and looks at the state and at the requests that were made. The last one checks only what the
 * setup itself leaves behind.
 */
import { expect, test } from "vitest";
import { fakeService, refused } from "../../core/api/fakeService.testing";
import { aSignedInSession, aUser } from "../../core/session/aSession.testing";
import { createTwoFactor } from "./twoFactor";

/**
 * The given answers are spread last, so one for the same request replaces the default setup
 * answer.
 */
async function aCard(answers: Record<string, unknown> = {}) {
  const service = fakeService({
    "POST /auth/2fa/setup": { secret: "KEY", otpauthUrl: "otpauth://totp/Velmora?secret=KEY" },
    ...answers,
  });
  const { session, account } = await aSignedInSession();
  // The session's own reading of the user goes to this mock and not to the fake service, which is
  // why the first test sees no "GET /auth/me" although a confirmed code refreshes the user.
  account.getMe.mockResolvedValue(aUser({ twoFactorEnabled: true }));
  const store = createTwoFactor(session);
  // Has to run before the confirmation, so that the card is emptied when the session's user turns
  // out to be protected.
  store.getState().start();
  await store.getState().begin();
  return { store, now: store.getState, service, session };
}

test("a code is sent without its blanks, and a right one empties the card", async () => {
  const { store, now, service } = await aCard();
  // Without a code nothing may be sent; the list of requests below would show it.
  await now().confirm();
  expect(now().error).toBe("Введите код из приложения.");
  store.setState({ otp: " 123\t456 " });
  // The second call finds the first still busy and returns, so there is one verification and not
  // two.
  await Promise.all([now().confirm(), now().confirm()]);
  expect(service.asked).toEqual(["POST /auth/2fa/setup", "POST /auth/2fa/verify"]);
  expect(service.bodies.at(-1)).toEqual({ otp: "123456" });
  // `message` is null and not the text of success, because the refreshed user switches protection
  // on and the watcher from `start` resets the card.
  expect(now()).toMatchObject({ setup: null, otp: "", message: null, error: null, busy: false });
});

// Three ways a refusal becomes a text: the known code is translated, another message is shown as
// it came, and an empty one gives way to the general failure.
test.each([
  ["OTP_INVALID", "Неверный код."],
  ["Слишком много попыток.", "Слишком много попыток."],
  ["", "Не удалось подтвердить код."],
])("a code refused with '%s' stays in its field", async (message, text) => {
  const { store, now } = await aCard({ "POST /auth/2fa/verify": refused(400, message) });
  store.setState({ otp: "1" });
  await now().confirm();
  expect(now()).toMatchObject({ otp: "1", error: text, setup: { secret: "KEY" } });
});

// The request breaks off, yet the user read afterwards has protection on, so the change counts as
// done and no error is shown.
test("without an answer the account tells whether the code was taken", async () => {
  const { store, now, service, session } = await aCard({
    "POST /auth/2fa/verify": () => Promise.reject(new Error("cut")),
    "GET /auth/me": aUser({ twoFactorEnabled: true }),
  });
  store.setState({ otp: "1" });
  await now().confirm();
  expect(service.asked.at(-1)).toBe("GET /auth/me");
  expect(session.getState().user?.twoFactorEnabled).toBe(true);
  expect(now()).toMatchObject({ setup: null, error: null });
});

// Only the address is dropped; the secret stays, so the setup can still be finished by hand.
test("an address that no authenticator opens counts as missing", async () => {
  const { now } = await aCard({
    "POST /auth/2fa/setup": { secret: "KEY", otpauthUrl: "javascript:alert(1)" },
  });
  expect(now().setup).toEqual({ secret: "KEY", otpauthUrl: null });
});
