import { z } from "zod";

/** Clients send 25 years for "for ever". */
const LONGEST_TERM_MINUTES = 13_140_000;

export const anId = z.int().positive();

export const aName = (longest = 100, missing = "Укажите название.") =>
  z
    .string(missing)
    .trim()
    .min(1, missing)
    .max(longest, `Название не может быть длиннее ${longest} символов.`);

export const aText = (longest = 4000) =>
  z.string().trim().max(longest, `Текст не может быть длиннее ${longest} символов.`);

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
