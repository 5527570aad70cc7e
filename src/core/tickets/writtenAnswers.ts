import type { Id } from "../records";
import { storedRecord } from "../storedPreference";
import type { StoredPreference } from "../storedPreference";

/** Answers that are written and not sent, by ticket. */
export type WrittenAnswers = Readonly<Record<Id, string>>;

/** Kept for the browser tab, so that neither a reload nor a look at another page costs them. */
export function storedAnswers(
  side: "owner" | "staff",
  userId: Id | null,
): StoredPreference<WrittenAnswers> {
  return storedRecord<WrittenAnswers>({
    key: `ticketAnswers:${side}:${userId ?? ""}`,
    parse: parseAnswers,
    storage: "session",
  });
}

function parseAnswers(answers: unknown): WrittenAnswers {
  const texts = Object.entries(answers ?? {}).filter(([, text]) => typeof text === "string");
  return Object.fromEntries(texts) as WrittenAnswers;
}

export function withAnswer(answers: WrittenAnswers, ticketId: Id, text: string): WrittenAnswers {
  const { [ticketId]: _before, ...others } = answers;
  return text ? { ...others, [ticketId]: text } : others;
}

/** What is left in a field when its text has been sent: only what was typed meanwhile. */
export function withoutSent(text: string, sent: string): string {
  return text.startsWith(sent) ? text.slice(sent.length) : text;
}
