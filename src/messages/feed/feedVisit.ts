import { markChannelRead } from "../../core/api/channels";
import { desktopShell } from "../../core/desktopShell";
import { listenTo } from "../../core/gateway/listenTo";
import { toId } from "../../core/recordFields";
import type { GuildMessage, Id } from "../../core/records";
import { playMessageSound } from "../../core/sounds";
import { channelHistory } from "./openHistory";
import type { ChannelHistory, NewestPage } from "./openHistory";
import type { FeedScroll } from "./feedScroll";
import type { FeedState, FeedDependencies } from "./feedStore";
import { watchForGaps } from "./gaps";
import { CHANGE_EVENTS, toLiveChange } from "./liveChanges";
import type { LiveChange } from "./liveChanges";
import { typingUsers } from "./typingUsers";

/** One opening of a text or post channel, until another one opens. */
export interface FeedVisit {
  readonly channelId: Id;
  readonly history: Pick<ChannelHistory, "loadOlder" | "clear">;
  end: () => void;
}

interface VisitDependencies extends Required<FeedDependencies> {
  channelId: Id;
  isPostChannel: boolean;
  get: () => FeedState;
  set: (changes: Partial<FeedState>) => void;
  scroll: FeedScroll;
  /** The channel has gone, or the user's right to read it. */
  onRefused: (status: number) => void;
}

export function beginFeedVisit(dependencies: VisitDependencies): FeedVisit {
  const { channelId, isPostChannel, gateway, clock, get, set } = dependencies;
  const { session, notices, attention, scroll } = dependencies;
  const room = `channel:${channelId}`;
  const history = channelHistory({ ...dependencies, onNewestPage });
  const typing = typingUsers(clock, ownId, (users) => set({ typingUsers: users }));

  function ownId(): Id | null {
    return toId(session.getState().user?.id);
  }
  const isOwn = (message: GuildMessage | undefined): boolean =>
    toId(message?.author?.id) === ownId();

  function join(): void {
    // An unconnected gateway would keep the join and send it beside the one on connecting.
    if (gateway.connected) gateway.emit("channel.join", { channelId });
  }

  /** Tells the service that the user has read the channel. */
  function emitChannelRead(): void {
    if (gateway.connected) {
      gateway.emit("channel.read", { channelId });
      return;
    }
    // The gateway would keep the mark and send it when it is long outdated.
    markChannelRead(channelId).catch(() => {
      // The next mark tells the same.
    });
  }

  function readIfActive(): void {
    if (!attention.isActive()) return;
    notices.getState().markChannelRead(channelId);
    set({ unreadCount: 0 });
    emitChannelRead();
  }

  function onNewestPage({ isFirst, isNewList, missed }: NewestPage): void {
    if (isFirst || (missed.length > 0 && attention.isActive())) emitChannelRead();
    if (isFirst || isPostChannel) return;
    if (isNewList) scroll.goToEnd();
    else if (missed.length > 0) scroll.noteArrivals(missed.length, isOwn(missed.at(-1)));
  }

  function onChange(event: LiveChange["event"], payload: unknown): void {
    const change = toLiveChange(event, payload);
    if (!change) return;
    const { length } = get().messages;
    history.apply(change);
    const { messages } = get();
    // A comment joins no list, and of a message told twice the second is no news.
    if (event !== "message" || messages.length === length) return;
    const { message } = change;
    const isAtEnd = messages.at(-1)?.id === message.id;
    if (!isPostChannel) scroll.noteArrivals(1, isOwn(message) && isAtEnd);
    if (isOwn(message) || !attention.isActive()) return;
    emitChannelRead();
    const isQuiet = session.getState().user?.status === "dnd" || desktopShell()?.isDesktop;
    if (!isQuiet) playMessageSound();
  }

  function rejoin(): void {
    join();
    history.catchUp();
  }
  const isListed = (messageId: Id): boolean =>
    isPostChannel || get().messages.some(({ id }) => id === messageId);

  const ends = [
    listenTo(gateway, {
      connect: rejoin,
      [`${room}:typing`]: typing.note,
    }),
    ...CHANGE_EVENTS.map((event) =>
      listenTo(gateway, { [`${room}:${event}`]: (payload) => onChange(event, payload) }),
    ),
    watchForGaps(channelId, dependencies, isListed, rejoin),
    attention.onReturn(readIfActive),
    typing.end,
    history.end,
  ];
  join();
  readIfActive();
  history.open();
  return { channelId, history, end: () => ends.forEach((end) => end()) };
}
