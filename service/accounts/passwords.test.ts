/*
 * Checks that a password replaced during a comparison is refused, though it matched the hash the
 * comparison began with.
 */
import { expect, test } from "vitest";
import { hashPassword, isPasswordOf } from "./passwords";

test("a password opens nothing once it was replaced, not even what it was being compared with", async () => {
  const user = { passwordHash: await hashPassword("old one", 16) };
  expect(await isPasswordOf(user, "old one")).toBe(true);
  const attempt = isPasswordOf(user, "old one");
  // Replaced before the attempt is awaited, while scrypt is still at work.
  user.passwordHash = "";
  expect(await attempt).toBe(false);
});
