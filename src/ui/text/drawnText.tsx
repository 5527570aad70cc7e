import type { ReactNode } from "react";
import "./drawnText.css";

/** Longer than any word, and shorter than a link may be. */
const LONG_WORD = /(?:^|\s)\S{200}/;

/**
 * A text as `draw` makes it look. Letters that move closer to each other are laid out anew for each line
 * of a word that goes on and on, so that there they keep their distance.
 */
export function drawnText(text: string, draw: (text: string) => ReactNode): ReactNode {
  return LONG_WORD.test(text) ? <span className="endless-word">{draw(text)}</span> : draw(text);
}
