import type { ComponentProps } from "react";
import { numberAsTyped } from "./numberAsTyped";
import { TextField } from "./TextField";

/** For a whole number. A browser's own field for numbers would turn with the wheel, and hide what it can't read. */
export function NumberField(field: ComponentProps<typeof TextField>) {
  return <TextField inputMode="numeric" autoComplete="off" fit={numberAsTyped} {...field} />;
}
