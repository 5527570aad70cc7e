/*
 * Builds a guild page for tests on a faked service and a faked gateway, with records that a test
 * changes only where it matters. A test passes the replies of answersAbout to aGuildPage, opens a
 * guild, then acts on the stores and looks at what they hold. The gateway is connected and the
 * page started before the test gets it; calling close ends what start began.
 */
import { createStore } from "zustand";
import { fakeService } from "../../core/api/fakeService.testing";
import { emptyRequestCaches } from "../../core/api/requestCaches";
import { aGateway } from "../../core/gateway/aGateway.testing";
import type { AuthUser, Channel, Guild, Id } from "../../core/records";
import { createOutbox } from "../../messages/outbox/outboxStore";
import { createCallUiStore } from "../../voice/callUiStore";
import { createVoiceStore } from "../../voice/voiceStore";
import { createGuildPage } from "./createGuildPage";

/**
 * The owner is 99 while the page's user is 1, so a test that needs him to own the guild has to
 * change it.
 */
export const aGuild = (id: Id, changes: Partial<Guild> = {}): Guild => ({
  id,
  name: "Полуночники",
  owner: { id: 99 },
  ...changes,
});

/**
 * The id gives the name and the place too: 5 becomes "канал 5" at position 5. The guild is 1
 * unless changed, whichever guild the channel is served for.
 */
export const aTextChannel = (id: Id, changes: Partial<Channel> = {}): Channel => ({
  id,
  name: `канал ${id}`,
  type: "text",
  position: id,
  guildId: 1,
  ...changes,
});

export const aVoiceChannel = (id: Id, changes: Partial<Channel> = {}): Channel =>
  aTextChannel(id, { type: "voice", ...changes });

interface ServedGuild {
  guild?: Partial<Guild>;
  channels?: unknown;
  permissions?: unknown;
  members?: unknown;
  [path: string]: unknown;
}

/** What a service answers about a guild; replies are records or functions that make them. */
export function answersAbout(guildId: Id, served: ServedGuild): Record<string, unknown> {
  const { guild, channels = [], permissions = [], members = [] } = served;
  return {
    [`GET /guilds/${guildId}`]: aGuild(guildId, guild),
    [`GET /channels/${guildId}`]: channels,
    [`GET /channel-categories/${guildId}`]: [],
    [`GET /guilds/${guildId}/permissions`]: permissions,
    [`GET /guilds/${guildId}/members`]: members,
    [`GET /roles/${guildId}/public`]: [],
    [`GET /voice/guild/${guildId}/users`]: [],
  };
}

/** For tests: the page of the user 1, who has no room and no call unless the test says so. */
export function aGuildPage(answers: Record<string, unknown>) {
  // Both outlive a single page, so what one test has left there could reach the next.
  emptyRequestCaches();
  sessionStorage.clear();
  const service = fakeService(answers);
  const { gateway, receive, connect, disconnect, sent, listenerCount } = aGateway();
  connect();
  const voice = createVoiceStore();
  const callUi = createCallUiStore();
  const session = createStore(() => ({
    user: { id: 1 } as AuthUser,
    refreshUser: () => Promise.resolve(),
  }));
  const seenChannelIds: unknown[] = [];
  const readChannelIds: unknown[] = [];
  const notices = {
    setActiveChannelId: (id: unknown) => void seenChannelIds.push(id),
    markChannelRead() {},
    tellChannelRead: (id: unknown) => void readChannelIds.push(id),
  };
  const outbox = createOutbox({ gateway, userId: 1 });
  const page = createGuildPage({
    outbox,
    session,
    notices: { getState: () => notices },
    voice,
    callUi,
    gateway,
  });
  const close = page.start();
  return {
    ...page,
    close,
    service,
    voice,
    callUi,
    /** The open channels that the notification centre was told of. */
    seenChannelIds,
    /** In which the service was told that the user has read. */
    readChannelIds,
    receive,
    connect,
    disconnect,
    sent,
    listenerCount,
    outbox: outbox.getState,
    guild: page.stores.guild.getState,
    selectChannel: page.stores.selectChannel,
    asked: (line: string) => service.asked.filter((asked) => asked === line).length,
    channelIds: () => page.stores.guild.getState().channels.map(({ id }) => id),
    // Here openGuild is followed by a wait for the answers. A test that has to act while the guild
    // loads calls openGuild itself and awaits settled later.
    async open(guildId: Id) {
      page.openGuild(guildId);
      await settled();
    },
  };
}

/** Lets requests that are answered already come to an end. */
export function settled(): Promise<void> {
  // The timer fires after promise callbacks that are queued already, so chains of ready answers
  // run out first. A reply that takes longer than these 5 ms is not waited for.
  return new Promise((resolve) => setTimeout(resolve, 5));
}
