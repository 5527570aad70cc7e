/**
 * What somebody has typed over a record that others change too: a field that he has not touched shows the
 * record's own value. Once the service has taken what was sent, only what was typed meanwhile is left.
 */
export function withoutSent<Edits extends object>(edits: Edits, sent: Edits): Edits {
  const left = Object.entries(edits).filter(
    ([field, value]) => !Object.is(value, sent[field as keyof Edits]),
  );
  return Object.fromEntries(left) as Edits;
}
