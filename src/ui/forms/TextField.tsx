import { useContext } from "react";
import type { ComponentProps } from "react";
import { FormContext } from "./formContext";

interface Props extends ComponentProps<"input"> {
  label: string;
  name: string;
  onText: (text: string) => void;
}

/** A line of text in a form; it wears the form's error when it is the one that is meant. */
export function TextField({ label, onText, ...input }: Props) {
  const { error, errorId } = useContext(FormContext);
  const isMeant = typeof error === "object" && error?.field === input.name;
  return (
    <label className="field">
      {label}
      <input
        {...input}
        aria-invalid={isMeant || undefined}
        aria-describedby={isMeant ? errorId : undefined}
        onChange={(event) => onText(event.currentTarget.value)}
      />
    </label>
  );
}
