/*
 * Ties the room of one place to its history, typing users and scroller while the place is open. A
 * live event becomes a change that the history works into the lists; what the lists then hold
 * decides about scrolling, the read mark and the sound. Listening starts first, then the room is
 * joined, then the history opens, and end undoes it all.
 */
import type { Clock } from "../../core/clock";
import { desktopShell } from "../../core/desktopShell";
import { listenTo } from "../../core/gateway/listenTo";
import type { Gateway } from "../../core/gateway/listenTo";
import type { AppActivity } from "../../core/notices/appActivity";
import { authorOf, toId } from "../../core/recordFields";
import type { AuthUser, Id, Message } from "../../core/records";
import { playMessageSound } from "../../core/sounds";
import type { ChatKind } from "../chatKind";
import type { FeedScroll } from "./feedScroll";
import type { FeedState } from "./feedState";
import { watchForGaps } from "./gaps";
import { CHANGE_EVENTS, toLiveChange } from "./liveChanges";
import { openHistory } from "./openHistory";
import type { NewestPage, OpenHistory } from "./openHistory";
import { typingUsers } from "./typingUsers";

/** One opening of a place, until another one opens. */
export interface FeedVisit {
  readonly placeId: Id;
  readonly history: Pick<OpenHistory, "loadOlder" | "clear">;
  end: () => void;
}

interface VisitDependencies {
  placeId: Id;
  kind: Pick<ChatKind, "room" | "history">;
  gateway: Gateway;
  session: { getState(): { user: AuthUser | null } };
  clock: Clock;
  activity: AppActivity;
  get: () => FeedState;
  set: (changes: Partial<FeedState>) => void;
  scroll: FeedScroll;
  /** The place has gone, or the user's right to read it. */
  onRefused: (status: number) => void;
}

export function beginFeedVisit(dependencies: VisitDependencies): FeedVisit {
  const { kind, placeId, gateway, clock, get, set, session, activity, scroll } = dependencies;
  const { room } = kind;
  const events = `${room.prefix}:${placeId}`;
  // Asked only for whether it gives anything: where it does, the list holds posts, and a live
  // message may be a comment that never shows up in it.
  const hasPosts = Boolean(kind.history.postsAfter?.(placeId));
  const history = openHistory({ ...dependencies, reader: scroll, onNewestPage });
  const typing = typingUsers(clock, ownId, (users) => set({ typingUsers: users }));

  function ownId(): Id | null {
    return toId(session.getState().user?.id);
  }
  const isOwn = (message: Message | undefined): boolean =>
    toId(message && authorOf(message)?.id) === ownId();

  // Sends the id of the last message held, or null when the list is empty or holds posts.
  function tellRead(): void {
    // What isn't there yet nobody has read.
    if (!history.isCaughtUp()) return;
    // Comments count as unread too, and are in no list.
    const newest = hasPosts ? undefined : get().messages.at(-1);
    room.tellRead(placeId, newest?.id ?? null);
  }

  function readIfActive(): void {
    if (!activity.isActive()) return;
    room.noteRead(placeId);
    // Set to zero even while the history is catching up; tellRead then holds back, and
    // onNewestPage calls it again once the page is there.
    set({ unreadCount: 0 });
    tellRead();
  }

  function onNewestPage({ isFirst, isNewList, missed }: NewestPage): void {
    if (activity.isActive()) tellRead();
    if (isFirst || hasPosts) return;
    // With nothing left of the old list its scroll position means nothing. Otherwise the reader
    // stays: three missed messages, the last his own, give noteArrivals(3, true).
    if (isNewList) scroll.goToEnd();
    else if (missed.length > 0) scroll.noteArrivals(missed.length, isOwn(missed.at(-1)));
  }

  function onChange(event: (typeof CHANGE_EVENTS)[number], payload: unknown): void {
    const change = toLiveChange(event, payload);
    if (!change) return;
    // Taken before apply, since growth is the sign of news: 50 to 51 goes on, 50 to 50 stops
    // below.
    const { length } = get().messages;
    history.apply(change);
    const { messages } = get();
    // A comment joins no list, and of a message told twice the second is no news.
    if (event !== "message" || messages.length === length) return;
    const { message } = change;
    // A late message is sorted in by its time, so even the user's own may land further up.
    const isAtEnd = messages.at(-1)?.id === message.id;
    if (!hasPosts) scroll.noteArrivals(1, isOwn(message) && isAtEnd);
    if (isOwn(message) || !activity.isActive()) return;
    tellRead();
    const wantsNoSound = session.getState().user?.status === "dnd" || room.isSoundedFor;
    if (!wantsNoSound && !desktopShell()?.isDesktop) playMessageSound();
  }

  function rejoin(): void {
    // Joined before reading again, so that what is written meanwhile comes live and is laid over
    // the page.
    room.join?.(placeId);
    history.catchUp();
  }

  const letGo = room.hold?.(placeId);
  const ends = [
    listenTo(gateway, {
      connect: rejoin,
      [`${events}:typing`]: typing.note,
      // Goes through the store, which also forgets the kept copy and resets the scroll state.
      [`${events}:clear`]: () => get().clearHistory(placeId),
    }),
    ...CHANGE_EVENTS.map((event) =>
      listenTo(gateway, { [`${events}:${event}`]: (payload) => onChange(event, payload) }),
    ),
    watchForGaps(dependencies, rejoin),
    activity.onReturn(readIfActive),
    typing.end,
    history.end,
    letGo,
  ];
  // Comes after the listeners are set, or the first events of the room could be lost.
  room.join?.(placeId);
  history.open();
  return { placeId, history, end: () => ends.forEach((end) => end?.()) };
}
