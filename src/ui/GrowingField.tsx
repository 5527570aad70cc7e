import type { ComponentProps } from "react";
import { TextArea } from "./forms/TextArea";
import { beginningOf } from "./text/textParts";
import "./GrowingField.css";

interface Props extends ComponentProps<"textarea"> {
  value: string;
}

/**
 * A field for messages: a line high at first, and as high as its text up to a limit. An unseen copy of
 * the text, as far as the field can grow, gives it the height, so that nothing has to be measured while
 * somebody types.
 */
export function GrowingField({ className = "", value, ...field }: Props) {
  return (
    <div className={`growing-field ${className}`} data-text={beginningOf(value)}>
      <TextArea rows={1} value={value} {...field} />
    </div>
  );
}
