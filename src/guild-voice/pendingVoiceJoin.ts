import { toId } from "../core/recordFields";
import type { Id } from "../core/records";
import { storedRecord } from "../core/storedPreference";
import { tellTalkBegins } from "../voice/talkBegins";

/** A voice channel that the user picked on a page from which its guild's page has to open first. */
export interface PendingVoiceJoin {
  guildId: Id;
  channelId: Id;
  /** When it was picked, in milliseconds since the epoch. */
  ts: number;
}

/** A guild that opens later than this was opened for another reason, or has kept the user waiting too long. */
const VALID_FOR_MS = 2 * 60 * 1000;

export const pendingVoiceJoin = storedRecord<PendingVoiceJoin | null>({
  key: "pendingVoiceJoin",
  storage: "session",
  parse: readJoin,
});

/**
 * The user has picked a channel away from its guild's page. Gives the page's address: opened, it joins, also
 * out of a call, from another room, and when he had left this one.
 */
export function pickVoiceChannel(guildId: Id, channelId: Id): string {
  tellTalkBegins();
  pendingVoiceJoin.write({ guildId, channelId, ts: Date.now() });
  return `/guilds/${guildId}?channel=${channelId}`;
}

/** What was picked in the guild that opens now. A pick for another guild goes on waiting. */
export function takePendingVoiceJoin(guildId: Id): PendingVoiceJoin | null {
  const join = pendingVoiceJoin.read();
  if (join?.guildId !== guildId) return null;
  pendingVoiceJoin.remove();
  return join;
}

/** To be asked when the channel can be joined at last: it opens the user's microphone. */
export function isStillPicked({ ts }: PendingVoiceJoin): boolean {
  return ts === 0 || Date.now() - ts <= VALID_FOR_MS;
}

function readJoin(stored: unknown): PendingVoiceJoin | null {
  const join = stored as Record<string, unknown> | null;
  const guildId = toId(join?.guildId);
  const channelId = toId(join?.channelId);
  if (guildId === null || channelId === null) return null;
  return { guildId, channelId, ts: Number(join?.ts ?? join?.createdAt) || 0 };
}
