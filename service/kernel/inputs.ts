import { z } from "zod";

/** Clients send 25 years for "for ever". */
const LONGEST_TERM_MINUTES = 13_140_000;

export const anId = z.int().positive();

/** What else is asked of a text is asked of short ones alone: a million letters would hold the service for long. */
export const aShortText = (longest: number, tooLong?: string) =>
  z.string().trim().max(longest, { error: tooLong, abort: true });

export const aName = (longest = 100, missing = "Укажите название.") =>
  z
    .string(missing)
    .trim()
    .min(1, missing)
    .max(longest, {
      error: `Название не может быть длиннее ${longest} символов.`,
      abort: true,
    });

export const aText = (longest = 4000) =>
  aShortText(longest, `Текст не может быть длиннее ${longest} символов.`);

/** It comes as a data URL. A path stands for one that is stored, an empty text for none. Requests may be large. */
export const aPicture = z.union([z.string(), z.instanceof(Blob)]).nullish();

/** Whether a value of any kind takes no more bytes than this. What is nested too deeply can't be written at all. */
export function isWrittenWithin(bytes: number, value: unknown): boolean {
  try {
    return Buffer.byteLength(JSON.stringify(value)) <= bytes;
  } catch {
    return false;
  }
}

/** An empty text stands for no colour. */
export const aColor = z
  .string()
  .trim()
  .regex(/^(#[0-9a-f]{6})?$/i, "Укажите цвет целиком, например #3fb58f.");

/** In whole minutes. */
export const aTerm = (shortest = 1) =>
  z
    .int("Укажите срок целым числом минут.")
    .min(shortest, "Срок должен быть больше нуля.")
    .max(LONGEST_TERM_MINUTES, "Срок не может быть длиннее 25 лет.");

export const anAmountOfCoins = z
  .int("Укажите целое число Coins.")
  .positive("Укажите, сколько Coins передать.")
  .max(1_000_000_000, "Столько Coins передать нельзя.");

export const positions = z.array(z.object({ id: anId, position: z.int().min(0) }));
