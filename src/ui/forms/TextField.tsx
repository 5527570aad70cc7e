import { useContext } from "react";
import type { ComponentProps } from "react";
import { FormContext } from "./formContext";
import { useFittedText } from "./useFittedText";

interface Props extends ComponentProps<"input"> {
  label: string;
  name: string;
  value: string;
  /** Brings what is typed into form, in capitals for example. */
  fit?: (text: string) => string;
  onText: (text: string) => void;
}

/** A line of text in a form; it wears the form's error when it is the one that is meant. */
export function TextField({ label, value, fit, onText, ...input }: Props) {
  const { error, errorId } = useContext(FormContext);
  const isMeant = typeof error === "object" && error?.field === input.name;
  return (
    <label className="field">
      {label}
      <input
        {...input}
        {...useFittedText({ value, fit, onText })}
        aria-invalid={isMeant || undefined}
        aria-describedby={isMeant ? errorId : undefined}
      />
    </label>
  );
}
