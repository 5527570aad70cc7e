/** What replaces the selected part of a text, and what is selected afterwards, counted from its beginning. */
export interface Insertion {
  readonly text: string;
  readonly selectionStart?: number;
  readonly selectionEnd?: number;
}

/** Where the next letter would go, or what it would replace. */
export interface Selection {
  readonly start: number;
  readonly end: number;
}

/** Stands between the marks when nothing is selected. */
const PLACEHOLDER = "текст";

/** Bold or italic: the words stay selected, without their marks. */
export function wrapped(mark: string, selected: string): Insertion {
  const words = selected || PLACEHOLDER;
  return {
    text: `${mark}${words}${mark}`,
    selectionStart: mark.length,
    selectionEnd: mark.length + words.length,
  };
}

/** Null without an address; without words the address stands for itself. */
export function linked(address: string, label: string): Insertion | null {
  const target = address.trim();
  return target ? { text: `[${label.trim() || target}](${target})` } : null;
}

/** The text with the insertion in place of the selection, and the selection after it. */
export function withInsertion(
  text: string,
  { start, end }: Selection,
  insertion: Insertion,
): { text: string; selection: Selection } {
  const { text: added, selectionStart = added.length, selectionEnd = added.length } = insertion;
  return {
    text: text.slice(0, start) + added + text.slice(end),
    selection: { start: start + selectionStart, end: start + selectionEnd },
  };
}
