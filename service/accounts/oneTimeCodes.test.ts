/*
 * Checks the one-time codes against known values, the steps around the current one, and the form
 * of a new secret and its link.
 */
import { expect, test } from "vitest";
import { authenticatorUrl, newSecret, oneTimeCode, stepOfCode } from "./oneTimeCodes";

/** "12345678901234567890", the secret of the standard's test values. */
const SECRET = "GEZDGNBVGY3TQOJQGEZDGNBVGY3TQOJQ";

test.each([
  [59, "287082"],
  [1111111109, "081804"],
  [1111111111, "050471"],
  [1234567890, "005924"],
  [2000000000, "279037"],
  [20000000000, "353130"],
])("at second %i the code is %s", (second, code) => {
  expect(oneTimeCode(SECRET, second * 1000)).toBe(code);
});

test("a code counts for half a minute before and after its time", () => {
  const at = 1111111111_000;
  const code = oneTimeCode(SECRET, at);
  const step = (seconds: number) => stepOfCode(code, SECRET, at + seconds * 1000);
  const own = Math.floor(at / 30_000);
  // The second 1111111111 lies in step 37037037. Asked 30 seconds later, in step 37037038, the
  // code still yields its own step and not that of the asking; 60 seconds away it is out of reach.
  expect([-60, -30, 0, 30, 60].map(step)).toEqual([null, own, own, own, null]);
});

test("a new secret is one that authenticators can read", () => {
  const secret = newSecret();
  expect(secret).toMatch(/^[A-Z2-7]{32}$/);
  expect(authenticatorUrl(secret, "anna@example.com")).toBe(
    `otpauth://totp/Velmora%3Aanna%40example.com?secret=${secret}&issuer=Velmora`,
  );
});
