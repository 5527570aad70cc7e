import { createHmac, randomBytes } from "node:crypto";

const STEP_MS = 30_000;
const DIGITS = 6;
const ALPHABET = "ABCDEFGHIJKLMNOPQRSTUVWXYZ234567";

/** A new secret, in the base 32 that authenticator apps take. */
export function newSecret(): string {
  return [...randomBytes(32)].map((byte) => ALPHABET[byte % 32]).join("");
}

export function oneTimeCode(secret: string, at: number): string {
  const counter = Buffer.alloc(8);
  counter.writeBigUInt64BE(BigInt(stepAt(at)));
  const digest = createHmac("sha1", fromBase32(secret)).update(counter).digest();
  const number = digest.readUInt32BE(digest.at(-1)! & 0xf) & 0x7fffffff;
  return String(number % 10 ** DIGITS).padStart(DIGITS, "0");
}

/**
 * Which step of time the code stands for, and null for a wrong one. The codes next to the current one count too:
 * clocks differ and people type slowly.
 */
export function stepOfCode(code: string, secret: string, at: number): number | null {
  const around = [-STEP_MS, 0, STEP_MS].map((shift) => at + shift);
  const meant = around.find((moment) => oneTimeCode(secret, moment) === code);
  return meant === undefined ? null : stepAt(meant);
}

function stepAt(at: number): number {
  return Math.floor(at / STEP_MS);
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
