import type { CursorPage, Id, Message } from "../../core/records";
import type { ChatKind, PendingFile } from "../chatKind";

/** What a post has besides its text and its picture. */
export interface PostFields {
  readonly title: string;
  readonly allowComments: boolean;
  readonly allowReactions: boolean;
}

/** What a message holds when it is sent. */
export interface Outgoing {
  readonly content: string;
  readonly files: readonly PendingFile[];
  /** A voice message that the service has not got. */
  readonly recording?: File;
  readonly stickerId?: Id;
  readonly replyTo?: Message | null;
  readonly post?: PostFields;
}

/** Where messages go, and where they are looked for afterwards. It outlives the page that named it. */
export interface Destination {
  /** Names it in the outbox: "channel:5", "dm:7", or "post:9" for the comments of a post. */
  readonly key: string;
  /** The room in which the service shows its messages: "channel:5". */
  readonly room: string;
  /** Which of the room's messages stand here; all, unless it says otherwise. */
  readonly has?: (message: Message) => boolean;
  /** For a room that is left when nobody holds it; the result lets it go. */
  readonly hold?: () => () => void;
  /** The history from its newest page on, past every cache. */
  readonly page: (options: { limit: number; beforeId?: Id }) => Promise<CursorPage<Message>>;
  readonly send: (message: Outgoing) => void;
}

/** The messages of a channel or a dialog. */
export function placeOf(kind: Pick<ChatKind, "room" | "history" | "send">, id: Id): Destination {
  const { room, history, send } = kind;
  const key = placeKey(kind, id);
  return {
    key,
    room: key,
    hold: room.hold && (() => room.hold!(id)),
    page: (options) => history.page(id, { ...options, force: true }),
    send: ({ content, files, stickerId, replyTo }) =>
      send.message(id, { content, files, stickerId, replyToId: replyTo?.id }),
  };
}

export function placeKey({ room }: Pick<ChatKind, "room">, id: Id): string {
  return `${room.prefix}:${id}`;
}

/** Names what is written under a post. */
export function commentsKey(postId: Id): string {
  return `post:${postId}`;
}
