import type { ComponentProps } from "react";
import { onlyDigits } from "./onlyDigits";
import { TextField } from "./TextField";

/** A whole number as it is typed: everything but digits is dropped. */
export function DigitsField(field: ComponentProps<typeof TextField>) {
  return <TextField inputMode="numeric" autoComplete="off" fit={onlyDigits} {...field} />;
}
