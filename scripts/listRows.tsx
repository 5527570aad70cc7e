/*
 * Produces chat-like rows of very uneven height, computed from their ids alone, and the memoised
 * component that draws them. A row with a picture first renders without its height and grows once
 * a timer fires, so a list must cope with rows that change size after mounting.
 */
import { memo, useEffect, useState } from "react";

export interface ListRow {
  id: number;
  author: string;
  text: string;
  /** The height of a picture that takes its time to load, or 0. */
  picture: number;
}

const AUTHORS = ["Анна", "Борис", "Вера", "Глеб", "Дина"];
const WORDS = "чай туман фонарь клёны поход карта лодка вечер ветер книга слово дорога".split(" ");
const PICTURE_DELAY_MS = 150;

/** The same rows in every run, from a word to a page high. */
export function makeRows(count: number): ListRow[] {
  return Array.from({ length: count }, (_, id) => {
    // Scatters neighbouring ids between 0 and 1; `>>> 0` turns the signed product into an unsigned
    // one. The fourth power keeps most texts short: id 0 gives about 0.618, hence 1 + 43 = 44
    // words.
    const chance = (Math.imul(id + 1, 2_654_435_761) >>> 0) / 2 ** 32;
    const words = Array.from(
      { length: 1 + Math.floor(chance ** 4 * 300) },
      (_word, place) => WORDS[(id + place * 7) % WORDS.length],
    );
    return {
      id,
      author: AUTHORS[Math.floor(id / 3) % AUTHORS.length]!,
      text: words.join(" "),
      picture: id % 9 === 0 ? 120 + (id % 5) * 60 : 0,
    };
  });
}

export const Row = memo(function Row({ id, author, text, picture }: ListRow) {
  return (
    <article data-row={id} style={{ padding: "2px 16px 2px 72px", font: "15px/22px sans-serif" }}>
      <b>{author}</b>
      <div>{text}</div>
      {picture > 0 && <LatePicture height={picture} />}
    </article>
  );
});

function LatePicture({ height }: { height: number }) {
  const [isLoaded, setLoaded] = useState(false);
  // A row that is unmounted and mounted again starts at height 0 once more.
  useEffect(() => {
    const timer = setTimeout(() => setLoaded(true), PICTURE_DELAY_MS);
    return () => clearTimeout(timer);
  }, []);
  return <div style={{ width: 320, height: isLoaded ? height : 0, background: "teal" }} />;
}
