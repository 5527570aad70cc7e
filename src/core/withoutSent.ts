/**
 * What is left in a field when its text has been sent: only what was typed meanwhile. Every form takes its
 * texts back through it.
 */
export function withoutSent(text: string, sent: string): string {
  return text.startsWith(sent) ? text.slice(sent.length) : text;
}

/**
 * The same for what somebody has typed over a record that others change too: a field that he has not touched
 * shows the record's own value. Once the service has taken what was sent, only what was changed meanwhile is left.
 */
export function editsWithoutSent<Edits extends object>(edits: Edits, sent: Edits): Edits {
  const left = Object.entries(edits).filter(
    ([field, value]) => !Object.is(value, sent[field as keyof Edits]),
  );
  return Object.fromEntries(left) as Edits;
}

/** Whether a record is by now as the edits make it; the service keeps texts without the blanks around them. */
export function isTaken<Edits extends object>(record: Edits, edits: Partial<Edits>): boolean {
  return Object.entries(edits).every(([field, value]) => {
    const kept = typeof value === "string" ? value.trim() : value;
    return Object.is(kept, record[field as keyof Edits]);
  });
}
