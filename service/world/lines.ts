/*
 * Turns a written conversation into a list of lines with absolute times, which talk then says one
 * by one. A time heading sets the clock; each message takes the current time and moves it on by
 * the length of its text. Nothing is stored, and the outcome depends only on the room, `now` and
 * the local time zone.
 */
import { MINUTE_MS } from "../kernel/time";
import { CONVERSATIONS, type Room } from "./conversations";

export interface Line {
  author: string;
  text: string;
  title: string | null;
  picture: string | null;
  pinned: boolean;
  /** The place of the answered line in the list. */
  replyTo: number | null;
  reactions: { emoji: string; by: string[] }[];
  at: number;
}

const BEGINNING = /^(?:(\d+) д\S+ назад, (\d+):(\d+)|(\d+) минут назад)$/;
const MESSAGE = /^(📌 )?(\S+)(?: ↑(\d*))?: (?:\{(\w+)\} )?(?:# (.+?) \| )?(.+?)(?: \[(.+)\])?$/u;

export function linesOf(room: Room, now: number): Line[] {
  const lines: Line[] = [];
  let at = now;
  for (const written of CONVERSATIONS[room].split("\n").filter(Boolean)) {
    const beginning = BEGINNING.exec(written);
    if (beginning) {
      at = timeOf(beginning, now);
      continue;
    }
    // A line that does not fit becomes one with an empty author, not an error here; talk would
    // then fail to look that author up.
    const [, pin, author = "", up, picture, title, text = "", reactions] =
      MESSAGE.exec(written) ?? [];
    // An arrow counts backwards from the line being added. With five lines in the list, "↑2" gives
    // place 3, while a bare "↑" captures an empty string, counts as 1 and gives place 4.
    lines.push({
      author,
      text,
      title: title ?? null,
      picture: picture ?? null,
      pinned: pin !== undefined,
      replyTo: up === undefined ? null : lines.length - Number(up || 1),
      reactions: (reactions?.split(" · ") ?? []).map((one) => {
        const [emoji = "", ...by] = one.split(" ");
        return { emoji, by };
      }),
      at,
    });
    // As long as it takes to read this and to write something back.
    at += 15_000 + text.length * 400;
  }
  return lines;
}

function timeOf([, days, hours, minutes, minutesAgo]: RegExpExecArray, now: number): number {
  if (minutesAgo) return now - Number(minutesAgo) * MINUTE_MS;
  // setDate crosses the border of a month by itself: three days before the 2nd is day -1, the last
  // but one of the previous month. Hours are local time.
  const day = new Date(now);
  day.setDate(day.getDate() - Number(days));
  return day.setHours(Number(hours), Number(minutes), 0, 0);
}
