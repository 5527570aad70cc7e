import { useState } from "react";
import type { ChangeEvent, CompositionEvent } from "react";
import { clampTextLength } from "../../core/api/textLimits";

interface FittedText {
  value: string;
  /** What the field makes of a text: capitals, digits alone, a few letters. */
  fit?: (text: string) => string;
  onText: (text: string) => void;
}

/**
 * What ties an input to a text that is brought into form as it is typed. The caret stays where somebody
 * writes, and a word that his keyboard is still composing is left alone until it is whole.
 */
export function useFittedText({ value, fit = (text) => text, onText }: FittedText) {
  const [composed, setComposed] = useState<string | null>(null);

  function write(field: HTMLInputElement): void {
    const caret = field.selectionStart ?? field.value.length;
    const behind = field.value.slice(caret);
    const text = fitBefore(behind, field.value.slice(0, caret), fit);
    if (text !== field.value) {
      field.value = text;
      const place = Math.max(0, text.length - behind.length);
      field.setSelectionRange(place, place);
    }
    setComposed(null);
    onText(text);
  }

  return {
    value: composed ?? value,
    onChange({ currentTarget, nativeEvent }: ChangeEvent<HTMLInputElement>): void {
      if (!(nativeEvent as InputEvent).isComposing) {
        write(currentTarget);
        return;
      }
      setComposed(currentTarget.value);
      onText(fit(currentTarget.value));
    },
    onCompositionEnd: ({ currentTarget }: CompositionEvent<HTMLInputElement>) =>
      write(currentTarget),
  };
}

/** A field that is full takes no more: nothing that stands behind the caret is pushed out. */
function fitBefore(behind: string, before: string, fit: (text: string) => string): string {
  const text = fit(before + behind);
  if (text.endsWith(behind)) return text;
  const room = text.length - behind.length;
  return fit((room > 0 ? clampTextLength(fit(before), room) : "") + behind);
}
