import { useState } from "react";
import { LinkedText } from "../../messages/links/LinkedText";

const FIRST_CHARACTERS = 2000;
const FIRST_LINES = 30;
const GROWTH = 4;

/**
 * What a user wrote. Staff are shown the very texts that somebody made to freeze a page: of a long one
 * there is only the beginning, and more of it at each press.
 */
export function WrittenText({ text }: { text: string }) {
  const [size, setSize] = useState(1);
  const beginning = text
    .slice(0, FIRST_CHARACTERS * size)
    .split("\n", FIRST_LINES * size)
    .join("\n");
  return (
    <>
      <LinkedText text={beginning} />
      {beginning.length < text.length && (
        <>
          {"… "}
          <button type="button" className="btn-link" onClick={() => setSize(size * GROWTH)}>
            Показать ещё
          </button>
        </>
      )}
    </>
  );
}
