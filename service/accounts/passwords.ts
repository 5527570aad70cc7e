import { randomBytes, scrypt, timingSafeEqual } from "node:crypto";
import { promisify } from "node:util";

const derive = promisify<string, Buffer, number, { N: number }, Buffer>(scrypt);

const KEY_BYTES = 32;

/** The cost travels in the text, so that old hashes stay valid when it changes. */
export async function hashPassword(password: string, cost: number): Promise<string> {
  const salt = randomBytes(16);
  const key = await derive(password, salt, KEY_BYTES, { N: cost });
  return [cost, salt.toString("hex"), key.toString("hex")].join(":");
}

/** Whether it opens the account still when that is known: the password may be replaced meanwhile. */
export async function isPasswordOf(
  user: { readonly passwordHash: string },
  password: string,
): Promise<boolean> {
  const { passwordHash } = user;
  return (await matches(password, passwordHash)) && user.passwordHash === passwordHash;
}

/** No password opens an account without a hash. */
async function matches(password: string, hash: string): Promise<boolean> {
  if (!hash) return false;
  const [cost, salt = "", key = ""] = hash.split(":");
  const expected = Buffer.from(key, "hex");
  const actual = await derive(password, Buffer.from(salt, "hex"), KEY_BYTES, { N: Number(cost) });
  return timingSafeEqual(actual, expected);
}
