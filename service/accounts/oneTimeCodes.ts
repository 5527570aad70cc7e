import { createHmac, randomBytes } from "node:crypto";

const STEP_SECONDS = 30;
const DIGITS = 6;
const ALPHABET = "ABCDEFGHIJKLMNOPQRSTUVWXYZ234567";

/** A new secret, in the base 32 that authenticator apps take. */
export function newSecret(): string {
  return [...randomBytes(32)].map((byte) => ALPHABET[byte % 32]).join("");
}

export function oneTimeCode(secret: string, at: number): string {
  const counter = Buffer.alloc(8);
  counter.writeBigUInt64BE(BigInt(Math.floor(at / 1000 / STEP_SECONDS)));
  const digest = createHmac("sha1", fromBase32(secret)).update(counter).digest();
  const number = digest.readUInt32BE(digest.at(-1)! & 0xf) & 0x7fffffff;
  return String(number % 10 ** DIGITS).padStart(DIGITS, "0");
}

/** The codes next to the current one count too: clocks differ and people type slowly. */
export function isOneTimeCode(code: string, secret: string, at: number): boolean {
  return [-1, 0, 1].some((step) => oneTimeCode(secret, at + step * STEP_SECONDS * 1000) === code);
}

export function authenticatorUrl(secret: string, account: string): string {
  const label = encodeURIComponent(`Velmora:${account}`);
  return `otpauth://totp/${label}?secret=${secret}&issuer=Velmora`;
}

function fromBase32(text: string): Buffer {
  const bits = text.replace(/./g, (letter) =>
    ALPHABET.indexOf(letter).toString(2).padStart(5, "0"),
  );
  return Buffer.from((bits.match(/[01]{8}/g) ?? []).map((byte) => Number.parseInt(byte, 2)));
}
