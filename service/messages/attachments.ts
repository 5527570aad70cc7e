import type { Id, Path, Time } from "../../src/core/records";
import type { Service } from "../kernel/service";
import { DAY_MS, isoNow, isoTime } from "../kernel/time";
import { deleteUpload, type StoredFile } from "../kernel/uploads";
import { defineTable } from "../kernel/world";

const UNSENT_KEPT_MS = DAY_MS;

/** A file for a message in a room: a channel or a dialog. */
export interface AttachmentRow {
  id: Id;
  room: string;
  userId: Id;
  /** Null until it is sent. */
  messageId: Id | null;
  /** Among the files of that message; they may have come in any order. */
  place?: number;
  path: Path;
  originalName: string;
  mimeType: string;
  size: number;
  createdAt: Time;
}

export const attachments = defineTable<AttachmentRow>("attachments");

export function attach(
  service: Service,
  room: string,
  userId: Id,
  { name, type, size, path }: StoredFile,
): AttachmentRow {
  const tooOld = isoTime(service.now() - UNSENT_KEPT_MS);
  drop(service, (row) => row.messageId === null && row.createdAt < tooOld);
  return attachments(service).insert({
    room,
    userId,
    messageId: null,
    path,
    originalName: name,
    mimeType: type || "application/octet-stream",
    size,
    createdAt: isoNow(service),
  });
}

/** What the user uploaded for this room and has not sent yet; files that wait for too long are gone. */
export function unsent(
  service: Service,
  room: string,
  userId: Id,
  isMeant: (row: AttachmentRow) => boolean,
): AttachmentRow | undefined {
  return attachments(service)
    .where("room", room)
    .find((one) => one.userId === userId && one.messageId === null && isMeant(one));
}

/** The files of messages that are gone. */
export function dropFilesOf<Message extends { id: Id }>(
  service: Service,
  gone: Message[],
  roomOf: (message: Message) => string,
): void {
  const rooms = new Map<Id | null, string>(gone.map((message) => [message.id, roomOf(message)]));
  drop(service, ({ messageId, room }) => rooms.get(messageId) === room);
}

function drop(service: Service, isMeant: (row: AttachmentRow) => boolean): void {
  for (const { path } of attachments(service).deleteWhere(isMeant)) dropUpload(service, path);
}

/** Nobody waits for it: a file that can't be deleted is out of reach all the same. */
export function dropUpload(service: Service, path: Path): void {
  deleteUpload(service, path).catch((error: unknown) => console.error(error));
}
