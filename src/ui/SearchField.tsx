/*
 * Shows a search input whose text belongs to the parent: typing and the clearing button both
 * report through `onSearch`, and the new text comes back as `value`. Other input props pass
 * through to the input. The clearing button is there only while there is text and the field is
 * enabled.
 */
import { Search, X } from "lucide-react";
import { useRef } from "react";
import type { ComponentProps, Ref } from "react";
import "./SearchField.css";

interface Props extends Omit<ComponentProps<"input">, "onChange" | "type" | "ref"> {
  value: string;
  /** Names the field and stands in it while it is empty. */
  label: string;
  onSearch: (text: string) => void;
  ref?: Ref<HTMLInputElement>;
}

/** Narrows down a list; empties itself by its own button. */
export function SearchField({ value, label, onSearch, className = "", ...field }: Props) {
  // The input is looked up through its frame, because the caller's `ref` passes on to the input
  // with the other props.
  const frameRef = useRef<HTMLDivElement>(null);

  // The button vanishes once the parent hands back an empty `value`, so the focus moves to the
  // input and typing can go on.
  function clear(): void {
    onSearch("");
    frameRef.current?.querySelector("input")?.focus();
  }

  return (
    <div ref={frameRef} className={`search-field ${className}`}>
      <Search aria-hidden size={18} strokeWidth={1.75} />
      <input
        type="search"
        placeholder={label}
        aria-label={label}
        autoComplete="off"
        value={value}
        {...field}
        onChange={({ target }) => onSearch(target.value)}
      />
      {value && !field.disabled && (
        <button
          type="button"
          className="search-field-clear"
          title="Очистить"
          aria-label="Очистить"
          onClick={clear}
        >
          <X aria-hidden size={16} strokeWidth={1.75} />
        </button>
      )}
    </div>
  );
}
