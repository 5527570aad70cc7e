import { storedDraft } from "../drafts";
import type { Id } from "../records";
import type { StoredPreference } from "../storedPreference";

/** Answers that are written and not sent, by ticket. */
export type WrittenAnswers = Readonly<Record<Id, string>>;

/** Staff and users answer in different places, and some are both. */
export type Side = "owner" | "staff";

export function storedAnswers(side: Side, userId: Id | null): StoredPreference<WrittenAnswers> {
  return storedDraft({ userId, name: `ticketAnswers:${side}` }, parseAnswers);
}

function parseAnswers(answers: unknown): WrittenAnswers {
  const texts = Object.entries(answers ?? {}).filter(([, text]) => typeof text === "string");
  return Object.fromEntries(texts) as WrittenAnswers;
}

export function withAnswer(answers: WrittenAnswers, ticketId: Id, text: string): WrittenAnswers {
  const { [ticketId]: _before, ...others } = answers;
  return text ? { ...others, [ticketId]: text } : others;
}
