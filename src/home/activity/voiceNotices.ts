import { formatDisplayName } from "../../core/people/userTag";
import { toId } from "../../core/recordFields";
import type { Guild, Id } from "../../core/records";

/** Somebody has entered a voice room of a guild. */
export interface VoiceNotice {
  key: string;
  guildId: Id;
  emoji: string;
  label: string;
  sub: string;
}

/** What was noticed so far, so that nobody is announced again for having blinked. */
export interface VoiceMemory {
  /** The newest first. */
  notices: readonly VoiceNotice[];
  /** Who was in the rooms of each guild when it was last read. */
  present: ReadonlyMap<Id, ReadonlySet<Id>>;
  noticedAt: ReadonlyMap<string, number>;
}

export const NOTHING_NOTICED: VoiceMemory = {
  notices: [],
  present: new Map(),
  noticedAt: new Map(),
};

export const ACTIVITY_LIMIT = 6;
const QUIET_MS = 10 * 60 * 1000;
const EMOJIS = ["🎧", "🎤", "🚀", "🔥", "⚡"];

export function noticeVoices(
  memory: VoiceMemory,
  guilds: readonly Guild[],
  { userId, now, random }: { userId: Id | null; now: number; random: () => number },
): VoiceMemory {
  if (guilds.length === 0) return memory;
  const present = new Map<Id, ReadonlySet<Id>>();
  const noticedAt = new Map(memory.noticedAt);
  let { notices } = memory;
  for (const guild of guilds) {
    const before = memory.present.get(guild.id);
    const people = (guild.voiceUsers ?? []).filter(({ id }) => toId(id) !== userId);
    present.set(guild.id, new Set(people.map(({ id }) => id)));
    for (const user of people) {
      const key = `voice:${user.id}:${guild.id}`;
      if (before?.has(user.id) || now - (noticedAt.get(key) ?? -Infinity) < QUIET_MS) continue;
      noticedAt.set(key, now);
      const notice: VoiceNotice = {
        key,
        guildId: guild.id,
        emoji: EMOJIS[Math.floor(random() * EMOJIS.length)] ?? "🎧",
        label: `${formatDisplayName(user)} обсуждает что-то важное`,
        sub: `на сервере ${guild.name || "сервере"}`,
      };
      notices = [notice, ...notices.filter((one) => one.key !== key)].slice(0, ACTIVITY_LIMIT);
    }
  }
  return { notices, present, noticedAt };
}
