import { useMemo } from "react";
import type { ReactNode } from "react";
import { drawnText } from "./drawnText";
import { beginningOf } from "./textParts";
import { openText } from "./openText";

interface Props {
  text: string;
  /** What a text looks like, for example with its links; it needs nothing that surrounds it. */
  children?: (text: string) => ReactNode;
}

/**
 * What somebody else wrote. Some write texts that would hold everybody's page for a minute: of a very
 * long one there is only the beginning here, and all of it in a window of its own.
 */
export function LongText({ text, children: draw = asItIs }: Props) {
  const beginning = useMemo(() => beginningOf(text), [text]);
  if (beginning.length === text.length) return drawnText(text, draw);
  return (
    <>
      {drawnText(beginning.trimEnd(), draw)}
      {"… "}
      <button
        type="button"
        className="btn-link"
        onClick={() => openText.getState().open({ text, draw })}
      >
        Показать полностью
      </button>
    </>
  );
}

const asItIs = (text: string): ReactNode => text;
