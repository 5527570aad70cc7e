/*
 * Stands in for the message service and builds a feed on top of it. Messages live in one array per
 * channel: writing or changing one alters the array and tells the gateway's listeners, while the
 * stubbed `apiClient` answers from the same arrays, so a test can compare what the feed shows with
 * what the service holds. A test brings about trouble with the connection, `line` and `refusals`,
 * and keeps replies back with `hold` until `answerAll`. The feed is the real store, given a clock
 * and a reader that the test moves.
 */
import { AxiosError } from "axios";
import type { AxiosResponse } from "axios";
import { expect, vi } from "vitest";
import { aClock, settled } from "../../core/aClock.testing";
import { apiClient } from "../../core/api/apiClient";
import { emptyRequestCaches } from "../../core/api/requestCaches";
import { aGateway } from "../../core/gateway/aGateway.testing";
import type { AuthUser, GuildMessage, Id } from "../../core/records";
import { aChatKind } from "../aChatKind.testing";
import type { ChatKind } from "../chatKind";
import { createFeed } from "./feedStore";

export const me = { id: 1, username: "Аня" };
const boris = { id: 2, username: "Борис" };

/**
 * For tests: a service whose channels are written in and read like the real ones. Rooms hear only what
 * is sent while they are joined, and replies wait while the test holds them.
 */
export function aService() {
  const { gateway, sent, receive, connect, disconnect } = aGateway();
  const channels = new Map<Id, GuildMessage[]>();
  const asked: string[] = [];
  const refusals = new Map<string, number>();
  let lastId = 0;
  let joined = new Set<Id>();
  let held: Promise<void> | null = null;
  let release = (): void => {};

  const messagesOf = (channelId: Id): GuildMessage[] => {
    if (!channels.has(channelId)) channels.set(channelId, []);
    return channels.get(channelId)!;
  };

  const emit = gateway.emit.bind(gateway);
  // The gateway's own emit runs first, then the event is acted on: a join opens the room for
  // `tell`, and a send becomes a message by `me`, which comes back through the room if that is
  // joined.
  gateway.emit = (...event: unknown[]) => {
    emit(...event);
    const [name, payload] = event as [string, { channelId: Id; content: string; stickerId?: Id }];
    if (name === "channel.join") joined.add(payload.channelId);
    if (name !== "message.send" || service.line === "dead") return;
    const { channelId, content, stickerId } = payload;
    const sticker = stickerId ? { id: stickerId, name: "" } : null;
    write(channelId, { author: me, content, sticker });
  };

  function tell(channelId: Id, event: string, message: GuildMessage): void {
    // Without a connection the message stays in its array but nobody is told, which is how a gap
    // arises. With one, a joined room hears the event, and a new message by somebody else is also
    // announced by `channel.notify`, joined or not.
    if (!gateway.connected || service.line === "deaf") return;
    if (joined.has(channelId)) receive(`channel:${channelId}:${event}`, { ...message });
    if (event === "message" && message.author.id !== me.id) {
      receive("channel.notify", { channelId, messageId: message.id });
    }
  }

  function write(channelId: Id, changes: Partial<GuildMessage> = {}): GuildMessage {
    // Ids count on across the channels: three messages in channel 5 and then three in channel 6
    // get 1 to 3 and 4 to 6.
    lastId += 1;
    const createdAt = new Date(1_700_000_000_000 + lastId * 1000).toISOString();
    const message: GuildMessage = {
      id: lastId,
      channelId,
      guildId: 7,
      author: boris,
      content: `№ ${lastId}`,
      createdAt,
      ...changes,
    };
    messagesOf(channelId).push(message);
    tell(channelId, "message", message);
    return message;
  }

  /** As an edit, a pin or a reaction changes it. */
  function change(event: string, message: GuildMessage, changes: Partial<GuildMessage>): void {
    const list = messagesOf(message.channelId);
    // A new object takes the place of the old one, so a reply already made keeps the former
    // version.
    const changed = { ...message, ...changes };
    list.splice(
      list.findIndex(({ id }) => id === message.id),
      1,
      ...(event === "message.delete" ? [] : [changed]),
    );
    tell(message.channelId, event, changed);
  }

  function answer(path: string, { beforeId = Infinity, limit = 50 }): unknown {
    const [, kind, channel] = /^\/messages\/(history|pins)\/(\d+)$/.exec(path) ?? [];
    const list = messagesOf(Number(channel));
    if (kind === "pins") return list.filter(({ pinnedAt }) => pinnedAt);
    // With messages 1 to 120, `beforeId` 71 and `limit` 50, the page holds 21 to 70, its cursor is
    // 21, and `hasMore` is true because 70 messages lie before 71.
    const before = list.filter(({ id }) => id < beforeId);
    const items = before.slice(-limit);
    return {
      items,
      nextCursor: items[0]?.id ?? null,
      hasMore: before.length > items.length,
    };
  }

  async function reply(method: string, path: string, params = {}): Promise<{ data: unknown }> {
    const line = [method, path, ...Object.entries(params).map((pair) => pair.join("="))].join(" ");
    asked.push(line);
    // Made when it is asked for, and on its way while the test holds it.
    const data = answer(path, params);
    await held;
    // Looked up after the wait, so a refusal set or lifted while the reply is held still decides
    // how it ends. Status 0 gives an error without a response.
    const status = refusals.get(path);
    if (status === undefined) return { data };
    const response = { status, data: { message: "Нет." } } as AxiosResponse;
    throw new AxiosError("refused", undefined, undefined, undefined, status ? response : undefined);
  }
  // The trip through JSON drops parameters that are undefined, so `answer` falls back on its
  // defaults and the line in `asked` doesn't mention them.
  vi.spyOn(apiClient, "get").mockImplementation((path, config) =>
    reply("GET", path, JSON.parse(JSON.stringify(config?.params ?? {}))),
  );
  vi.spyOn(apiClient, "post").mockImplementation((path) => reply("POST", path));
  emptyRequestCaches();

  const service = {
    gateway,
    sent,
    receive,
    asked,
    /** A dead line takes what the user sends nowhere, a deaf one brings nothing back. */
    line: "whole" as "whole" | "dead" | "deaf",
    /** By path; 0 stands for a service out of reach. */
    refusals,
    connect() {
      // Renewed before connecting, so that joins sent in answer to the new connection are kept
      // while the old ones are forgotten.
      joined = new Set();
      connect();
    },
    disconnect,
    /** The join came too late, or was refused. */
    leaveRoom: (channelId: Id) => void joined.delete(channelId),
    write,
    writeMany(channelId: Id, count: number) {
      return Array.from({ length: count }, () => write(channelId));
    },
    change,
    // A second hold before `answerAll` would overwrite `release`, and replies waiting for the
    // first would never come.
    hold: () => void (held = new Promise((resolve) => (release = resolve))),
    async answerAll() {
      release();
      held = null;
      await settled();
    },
    messagesOf,
    idsOf: (channelId: Id) => messagesOf(channelId).map(({ id }) => id),
    textsOf: (channelId: Id) => messagesOf(channelId).map(({ content }) => content),
  };
  return service;
}

/** For tests: the feed of a reader who is connected and looks at the page. */
export function aFeed(
  service: ReturnType<typeof aService>,
  user: Partial<AuthUser> = {},
  changes: Partial<ChatKind> = {},
) {
  const time = aClock();
  const reader = { isLooking: true, comesBack: (): void => {} };
  const kind = aChatKind(service.gateway);
  const store = createFeed({
    kind: { ...kind, ...changes },
    gateway: service.gateway,
    session: { getState: () => ({ user: { ...me, ...user } as AuthUser }) },
    clock: time.clock,
    activity: {
      isActive: () => reader.isLooking,
      onReturn(listener) {
        reader.comesBack = listener;
        return () => (reader.comesBack = () => {});
      },
    },
  });
  return {
    ...time,
    reader,
    kind,
    feed: store.getState,
    ids: () => store.getState().messages.map(({ id }) => id),
    open: async (placeId: Id) => {
      store.getState().open(placeId);
      await settled();
    },
    readToTheBeginning: async () => {
      while (store.getState().hasMore) {
        const { length } = store.getState().messages;
        await store.getState().loadOlderMessages();
        // A page that adds nothing fails the test here instead of keeping the loop running for
        // ever.
        expect(store.getState().messages.length).toBeGreaterThan(length);
      }
    },
  };
}
