/*
 * Draws a labelled, required input that turns invalid and points to the form's error text when the
 * error names this field.
 */
import type { ComponentProps } from "react";
import { FORM_ERROR_ID } from "./formError";
import type { FormError } from "./formError";

interface AuthFieldProps extends ComponentProps<"input"> {
  label: string;
  name: string;
  /** What the form says now; the field wears it when it is meant. */
  error: FormError | null;
  onText: (text: string) => void;
}

export function AuthField({ label, error, onText, ...input }: AuthFieldProps) {
  // Without an error this is false, and both aria attributes become undefined, which React leaves
  // out.
  const isMeant = error?.field === input.name;
  return (
    <label className="field">
      {label}
      <input
        {...input}
        required
        aria-invalid={isMeant || undefined}
        aria-describedby={isMeant ? FORM_ERROR_ID : undefined}
        onChange={(event) => onText(event.currentTarget.value)}
      />
    </label>
  );
}
