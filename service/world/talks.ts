/*
 * Says parsed lines as real messages, each at its own time. talk goes through a room in order,
 * turns names and places in the list into ids, and hands the result to a Say function that
 * inChannel or inDialog has bound to its target. It collects the ids of what was said so that
 * later lines can answer earlier ones, and marks messages as read along the way. The other
 * builders use atTime as well, to date what they make.
 */
import type { Id, Time } from "../../src/core/records";
import type { User } from "../accounts/users";
import { sendDm } from "../dialogs/dms";
import type { DialogRow } from "../dialogs/rows";
import { postMessage } from "../guilds/messages";
import type { ChannelRow } from "../guilds/rows";
import type { Service } from "../kernel/service";
import { storeFile } from "../kernel/uploads";
import { HOUR_MS, isoTime } from "../kernel/time";
import { attach, type AttachmentRow } from "../messages/attachments";
import type { Reaction } from "../messages/reactions";
import { markRead } from "../messages/reads";
import type { Line } from "./lines";
import type { People } from "./people";
import { draw, type Drawing } from "./pictures";

const PHOTOS: Record<string, Drawing["colours"]> = {
  sea: ["#f08a6b", "#4b6cb7"],
  hills: ["#6aa5c9", "#f0c27b"],
  drops: ["#4b6cb7", "#e58fb1"],
  moon: ["#1d2151", "#6a5ae0"],
};

/** The same service at another time: whatever its functions make is as old as that. */
export function atTime(service: Service, time: number): Service {
  // A shallow copy: the original keeps its clock and both share everything else. The new clock
  // stands still, so all that one call makes bears the same time.
  return { ...service, now: () => time };
}

/** What a line becomes in a channel and in a dialog alike. */
interface Said {
  content: string;
  replyToId: Id | null;
  pinnedAt: Time | null;
  reactions: Reaction[];
}
/**
 * Hides the difference between channels and dialogs from talk, which needs only the new id back.
 */
type Say = (
  then: Service,
  author: User,
  said: Said,
  line: Line,
  file?: AttachmentRow,
) => { id: Id };

export function inChannel(channel: ChannelRow): Say {
  return (then, author, said, { title }, file) =>
    postMessage(then, channel, author.id, { ...said, title, file });
}

/**
 * A dialog has no use for the title of a line, and takes a list of files where a channel takes
 * one.
 */
export function inDialog(dialog: DialogRow): Say {
  return (then, author, said, _line, file) =>
    sendDm(then, dialog, author.id, { ...said, files: file ? [file] : [] });
}

/** Lets people say the lines of a room, each at its time. */
export async function talk(
  service: Service,
  people: People,
  room: string,
  lines: Line[],
  say: Say,
): Promise<void> {
  const ids: Id[] = [];
  // Holds everybody who speaks anywhere in the room, also those whose first line is still to come.
  const speakers = new Set(lines.map((line) => people(line.author)));
  for (const line of lines) {
    const then = atTime(service, line.at);
    const author = people(line.author);
    const said = {
      content: line.text,
      replyToId: line.replyTo === null ? null : ids[line.replyTo]!,
      pinnedAt: line.pinned ? isoTime(line.at) : null,
      reactions: line.reactions.map(({ emoji, by }) => ({
        emoji,
        userIds: by.map((name) => people(name).id),
      })),
    };
    const file = line.picture ? await photo(then, room, author, line.picture) : undefined;
    const { id } = say(then, author, said, line, file);
    ids.push(id);
    // The latest words are still new to the others.
    const isNew = service.now() - line.at < HOUR_MS;
    // People who never speak here are not marked at all, so the whole room stays unread for them.
    // A line exactly one hour old already counts as read by all speakers.
    for (const reader of isNew ? [author] : speakers) markRead(then, room, reader.id, id);
  }
}

async function photo(
  service: Service,
  room: string,
  author: User,
  name: string,
): Promise<AttachmentRow> {
  // The name chooses both the shape and the colours. It must be a key of PHOTOS: for another
  // shape, such as "cup", the colours would be undefined and drawing would throw.
  const drawing = { shape: name as Drawing["shape"], colours: PHOTOS[name]! };
  const picture = draw({ ...drawing, width: 480, height: 320 });
  // The file is stored first, because the attachment is made from what storing returns.
  return attach(service, room, author.id, await storeFile(service, picture));
}
