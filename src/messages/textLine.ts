import { clampTextLength } from "../core/api/textLimits";

const MAX_LENGTH = 240;

/** The beginning of what somebody wrote, as much as fits on a line anywhere: some texts are as long as a book. */
export function textLine(text: string | null | undefined): string {
  return clampTextLength(text?.trim(), MAX_LENGTH);
}
