import { toText } from "../../core/toText";

/** A value from storage or a form as trimmed text; what counts as nothing is the empty text. */
export function storedTextOf(value: unknown): string {
  return value ? toText(value).trim() : "";
}
