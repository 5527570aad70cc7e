import type { StoreApi } from "zustand/vanilla";
import type { Clock } from "../../core/clock";
import type { Gateway } from "../../core/gateway/listenTo";
import type { AuthUser, Id } from "../../core/records";
import type { ChatKind } from "../chatKind";
import type { FeedState } from "../feed/feedState";
import type { Outgoing } from "../outbox/destination";
import type { Draft } from "../outbox/draft";
import type { Outbox } from "../outbox/outboxStore";
import type { VoiceMedia } from "../sound/voiceRecorder";

export interface ComposerDependencies {
  kind: Pick<ChatKind, "room" | "history" | "send" | "rights" | "files">;
  gateway: Gateway;
  session: { getState(): { user: AuthUser | null } };
  feed: { getState(): Pick<FeedState, "placeId" | "messages" | "scrollToBottom"> };
  outbox: StoreApi<Outbox>;
  /** The page's own unless a test says otherwise, like the one below. */
  clock?: Clock;
  media?: VoiceMedia;
}

/** What every part of the composer works with; of the composer's state a part knows what it names. */
export interface PartDependencies<State> extends Required<ComposerDependencies> {
  get: () => State;
  set: (changes: Partial<State>) => void;
  openId: () => Id | null;
  /** The open place, or null where the user may not write. */
  writableId: () => Id | null;
  draftOf: (placeId: Id) => Draft;
  /** A draft belongs to its place: this never writes into another one. */
  write: (placeId: Id, changes: Partial<Draft>) => void;
  /** The outbox sees it through from here. */
  post: (placeId: Id, message: Outgoing) => void;
  /** It stands there as not sent, for its author to decide. */
  keepBack: (placeId: Id, message: Outgoing) => void;
}

/** One subject of the composer. */
export interface ComposerPart<State> {
  state: State;
  /** Begins with a place; the result ends that when another one opens. */
  enter: (placeId: Id) => () => void;
}
