import { useState } from "react";
import { beginningOf, TYPED } from "./textParts";

/**
 * For a field in which something written is changed. Some texts would hold the page for a minute there: of
 * those the field gets the beginning, and the rest follows whatever is made of it.
 *
 *     const field = useLongText(edited, setEdited);
 *     <textarea value={field.value} onChange={({ target }) => field.onText(target.value)} />
 *     {field.note && <p className="caption">{field.note}</p>}
 */
export function useLongText(text: string, onText: (text: string) => void) {
  // Settled once: what is typed must not push anything out of the field.
  const [rest, setRest] = useState(() => restOf(text));
  // Somebody else has written it anew.
  if (!text.endsWith(rest)) setRest(restOf(text));
  return {
    value: text.slice(0, text.length - rest.length),
    onText: (beginning: string) => onText(beginning + rest),
    note: rest && "Здесь можно изменить начало. Остальной текст останется как есть.",
  };
}

function restOf(text: string): string {
  return text.slice(beginningOf(text, TYPED).length);
}
