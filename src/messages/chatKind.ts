import type { ComponentType } from "react";
import type { StoreApi } from "zustand";
import type { CursorPage, Id, Message, Path, Time, UserSummary } from "../core/records";
import type { MenuEntry } from "../ui/menu/menuEntry";
import type { FileKind } from "./attachments";
import type { LiveChange } from "./feed/liveChanges";

/**
 * What channels and dialogs do differently; everything else about a conversation stands here once. The
 * chat knows a place by its id alone, and each owner hands in one of these.
 */
export interface ChatKind {
  readonly room: ChatRoom;
  readonly history: ChatHistory;
  readonly send: ChatRequests;
  /** What the user may do in the open place, and what its empty field says. */
  readonly rights: StoreApi<WritingRights>;
  readonly files: ChatFiles;
  readonly looks: ChatLooks;
  /** What happened beside the messages, such as calls: drawn between them, and kept out of the list. */
  readonly lines?: StoreApi<{ readonly lines: readonly TimelineLine[] }>;
}

/** How the gateway tells of a place, and what it is told. */
interface ChatRoom {
  /** Every event of the room begins with it and the id: `channel:5:message`. */
  readonly prefix: "channel" | "dm";
  /**
   * For a room that nobody leaves. Also called after each connection, and when a message was announced
   * that the room has not told.
   */
  readonly join?: (id: Id) => void;
  /** For one that is left when nobody holds it any more; the result lets it go. */
  readonly hold?: (id: Id) => () => void;
  /** The user has begun to type, or has stopped. */
  readonly type: (id: Id, isTyping: boolean) => void;
  /** Tells the service that the user has read everything, up to the newest message where it is known. */
  readonly tellRead: (id: Id, newestId: Id | null) => void;
  /** Tells the notification centre. */
  readonly noteRead: (id: Id) => void;
  /** The notification centre sounds for new messages in the open place too. */
  readonly isSoundedFor?: true;
  /** The service tells of each message twice: in its room, and to all who may read it. */
  readonly notice: {
    readonly event: "channel.notify" | "dm.notify";
    readonly id: (notice: unknown) => Id | null;
    readonly isShown: (notice: unknown, messages: readonly Message[]) => boolean;
  };
  /**
   * Tells those outside the room too that a history was cleared, or is closed to them, and names the
   * place as a notice does.
   */
  readonly goneEvent?: string;
}

/** Where the messages of a place come from, and where they are kept for the reader's return. */
interface ChatHistory {
  readonly kept: (id: Id) => {
    page: CursorPage<Message> | null;
    pins: readonly Message[] | null;
  };
  readonly keepPage: (id: Id, page: CursorPage<Message>) => void;
  readonly keepPins: (id: Id, pins: readonly Message[]) => void;
  /** Null for every place. */
  readonly forget: (id: Id | null) => void;
  readonly page: (
    id: Id,
    options: { limit: number; beforeId?: Id; force?: boolean },
  ) => Promise<CursorPage<Message>>;
  readonly pins: (id: Id, options: { force: boolean }) => Promise<readonly Message[]>;
  /** The place has gone, or the user's right to read it. */
  readonly onRefused: (id: Id, status: number) => void;
  /**
   * Given for a place of posts: what an event makes of them. Nobody scrolls through such a place as
   * through a talk: it shows its newest page alone, and answers are not in the list.
   */
  readonly postsAfter?: (id: Id) => ListChange | null;
}

/** What a list becomes when something happens. */
export type ListChange = (messages: readonly Message[], change: LiveChange) => readonly Message[];

/** None has an answer: the room tells what comes of it. */
interface ChatRequests {
  readonly message: (
    id: Id,
    next: {
      content: string;
      files: readonly PendingFile[];
      stickerId?: Id;
      replyToId?: Id;
    },
  ) => void;
  /** Posts have a title, which goes along when it has changed. */
  readonly edit: (id: Id, messageId: Id, content: string, title?: string) => void;
  /** Missing where `askToDelete` takes its place. */
  readonly remove?: (id: Id, messageId: Id) => void;
  readonly react: (id: Id, messageId: Id, emoji: string) => void;
  readonly pin: (id: Id, messageId: Id, pinned: boolean) => void;
}

export interface WritingRights {
  readonly canWrite: boolean;
  readonly placeholder: string;
  /** Stands below the field. */
  readonly hint: string | null;
}

/** A file that the service has, and that waits for the next message. */
export interface PendingFile {
  readonly key: string;
  readonly name: string;
}

interface ChatFiles {
  /** In one message; the next file takes the place of the first. */
  readonly max: number;
  /** Null when the service names no file. */
  readonly upload: (
    id: Id,
    file: File,
    signal: AbortSignal,
    onProgress?: (sent: { loaded: number }) => void,
  ) => Promise<PendingFile | null>;
  /** A sticker goes alone, and leaves the files to the next message. */
  readonly stayWithSticker: boolean;
  readonly attachTitle: string;
  readonly removeTitle: string;
  readonly failed: string;
}

/** A file of a message, as it is drawn. */
export interface ShownFile {
  readonly key: string;
  readonly kind: FileKind;
  readonly url: Path;
  readonly name: string;
  readonly size?: number | null;
}

/** What the user may do to a message. */
export interface MessageRights {
  readonly canReply: boolean;
  readonly canPin: boolean;
  readonly canEdit: boolean;
  readonly canDelete: boolean;
  readonly canReact: boolean;
}

/** What a place looks like. The components are made once: new ones would build every row anew. */
interface ChatLooks {
  /** Nearer to the end than this the reader is at the end. */
  readonly endPx: number;
  /** After a longer pause the author's name stands again; else however long it was. */
  readonly groupBreakMs?: number;
  readonly filesOf: (message: Message) => readonly ShownFile[];
  /** Leads to the person's profile. */
  readonly Author: ComponentType<{ user: UserSummary | null }>;
  readonly Text: ComponentType<{ message: Message }>;
  /** Beside the time of a message, such as how far it was read. */
  readonly Marks?: ComponentType<{ message: Message }>;
  readonly menuOf: (message: Message) => MessageRights;
  /** Follow the menu's own. */
  readonly moreEntries?: (message: Message) => readonly (MenuEntry | null)[];
  /** In place of deleting at once. */
  readonly askToDelete?: (message: Message) => void;
  readonly texts: { readonly loading: string; readonly editPlaceholder: string };
  readonly profilerId: string;
}

/** Something that happened in a place and is no message. */
export interface TimelineLine {
  readonly id: string;
  /** Drawn like a notice of the service. */
  readonly system: true;
  readonly createdAt: Time;
  readonly content: string;
}
