import type { ComponentProps } from "react";
import { TextField } from "./TextField";

/** A whole number as it is typed: everything but digits is dropped. */
export function DigitsField({ onText, ...field }: ComponentProps<typeof TextField>) {
  return (
    <TextField
      inputMode="numeric"
      autoComplete="off"
      {...field}
      onText={(text) => onText(text.replaceAll(/\D/g, ""))}
    />
  );
}
