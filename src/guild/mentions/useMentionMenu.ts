/*
 * Ties the composer's text and the field's selection to the mention menu. On each render the
 * mention at the caret is worked out anew, and from it the suggestions and the highlighted line;
 * state holds only the selection, what was dismissed and the highlight. The field has to report
 * its edits, blur and selection through the returned handlers, and offer each key to takeKey
 * before acting on it. A choice writes to the composer's store, and the caret is set after the
 * render.
 */
import { useId, useLayoutEffect, useMemo, useRef, useState } from "react";
import type { KeyboardEvent } from "react";
import { useStore } from "zustand";
import { useSlice } from "../../core/useSlice";
import { useChat } from "../../messages/chatContext";
import { useGuildPage } from "../page/guildPageContext";
import { applySuggestion, isComplete, mentionAt, mentionSuggestions } from "./mentionSuggestions";
import type { MentionSuggestion } from "./mentionSuggestions";

/** Not in the field, or somewhere that no mention can be. */
const NOWHERE = { start: -1, end: -1 };

/** Who or what can be meant by the "@..." at the caret. */
export interface MentionMenuState {
  menuId: string;
  suggestions: readonly MentionSuggestion[];
  /** Of the highlighted one. */
  index: number;
  apply: (suggestion: MentionSuggestion) => void;
}

export function useMentionMenu() {
  const fieldRef = useRef<HTMLTextAreaElement>(null);
  const { guild, gates } = useGuildPage();
  const { composer } = useChat();
  const text = useStore(composer, (state) => state.text);
  const menuId = useId();
  const members = useStore(guild, (state) => state.members);
  const roles = useStore(guild, (state) => state.roles);
  const rights = useSlice(gates, ({ canMentionEveryone, canMentionRoles }) => ({
    canMentionEveryone,
    canMentionRoles,
  }));
  const [selection, setSelection] = useState(NOWHERE);
  // Key of the mention that Escape closed the menu for; empty when there is none.
  const [dismissed, setDismissed] = useState("");
  const [highlight, setHighlight] = useState({ of: "", index: 0 });

  const mention = mentionAt(text, selection);
  // Place and query together, such as "8:ян", so another mention with the same letters has a key
  // of its own.
  const key = mention ? `${mention.start}:${mention.query}` : "";
  // Undefined closes the menu, whereas an empty string is a valid query: a bare "@".
  const query = key && key !== dismissed ? mention?.query : undefined;
  const suggestions = useMemo(
    () => (query === undefined ? [] : mentionSuggestions({ query }, { members, roles, ...rights })),
    [query, members, roles, rights],
  );
  const offer = `${key}:${suggestions.length}`;
  // A highlight belongs to the offer it was made for. When the mention or the number of lines
  // changes, the first line is highlighted again and the index can't point past the end.
  const index = highlight.of === offer ? highlight.index : 0;

  // Drawn together with the new text, or with the old one where nothing was left to complete.
  const [completed, setCompleted] = useState<{ caret: number } | null>(null);
  // Runs after the new text is in the field, since setting the caret earlier would place it in the
  // old text. Each choice makes a new object, so the effect runs even for the same caret.
  useLayoutEffect(() => {
    if (!completed) return;
    fieldRef.current?.focus();
    fieldRef.current?.setSelectionRange(completed.caret, completed.caret);
  }, [completed]);

  function readSelection(): void {
    const field = fieldRef.current;
    if (field) setSelection({ start: field.selectionStart, end: field.selectionEnd });
  }

  function apply(suggestion: MentionSuggestion): void {
    if (!mention) return;
    const next = applySuggestion(suggestion, text, mention);
    setCompleted(next);
    // Moved along with the text, so that the next render doesn't look for a mention at the old
    // caret.
    setSelection({ start: next.caret, end: next.caret });
    setDismissed("");
    composer.getState().setText(next.text);
  }

  // True means that the key was used up here; on false the field should treat it as usual.
  function takeKey(event: KeyboardEvent): boolean {
    const highlighted = suggestions[index];
    if (!mention || !highlighted) return false;
    switch (event.key) {
      case "ArrowDown":
      case "ArrowUp": {
        // Going up adds the length less one to avoid a negative remainder: of five lines, from 0
        // it gives (0 + 4) % 5 = 4, the last.
        const step = event.key === "ArrowDown" ? 1 : suggestions.length - 1;
        setHighlight({ of: offer, index: (index + step) % suggestions.length });
        break;
      }
      case "Enter":
        // There is nothing left to complete: the message goes out.
        if (event.shiftKey || isComplete(highlighted, text, mention)) return false;
        apply(highlighted);
        break;
      case "Tab":
        // Shift+Tab keeps its usual way back through the page.
        if (event.shiftKey) return false;
        apply(highlighted);
        break;
      case "Escape":
        setDismissed(key);
        break;
      default:
        return false;
    }
    event.preventDefault();
    return true;
  }

  return {
    fieldRef,
    menuId,
    suggestions,
    index,
    apply,
    takeKey,
    noteEdit() {
      // An edit brings a dismissed menu back, even if the mention ends up the same.
      setDismissed("");
      readSelection();
    },
    // Without a selection there is no mention, which closes the menu.
    noteBlur: () => setSelection(NOWHERE),
    fieldProps: {
      onSelect() {
        // Told in the same moment as a choice, it still means the text from before.
        if (fieldRef.current?.value === composer.getState().text) readSelection();
      },
      "aria-autocomplete": "list",
      "aria-controls": suggestions.length > 0 ? menuId : undefined,
      "aria-activedescendant": suggestions.length > 0 ? `${menuId}-${index}` : undefined,
    } as const,
  };
}
