import {
  banMember,
  deafenMember,
  FOREVER_DURATION_MINUTES,
  kickMember,
  muteMember,
  undeafenMember,
  unmuteMember,
} from "../../core/api/moderation";
import type { Sanction } from "../../core/api/moderation";
import type { Id } from "../../core/records";

export type ModerationAction = "kick" | "ban" | "mute" | "unmute" | "deafen" | "undeafen";

/** `memberId` is the member record's. */
export function moderate(
  action: ModerationAction,
  guildId: Id,
  memberId: Id,
  sanction: Sanction = {},
): Promise<void> {
  switch (action) {
    case "kick":
      return kickMember(guildId, memberId, sanction.reason);
    case "ban":
      return banMember(guildId, memberId, sanction);
    case "mute":
      return muteMember(guildId, memberId, sanction);
    case "unmute":
      return unmuteMember(guildId, memberId);
    case "deafen":
      return deafenMember(guildId, memberId, sanction);
    case "undeafen":
      return undeafenMember(guildId, memberId);
  }
}

const DEFAULT_MINUTES = 10;

export interface TypedSanction {
  reason: string;
  /** As typed. */
  durationMinutes: string;
}

/** 0 for what is no number: the service refuses it, where no duration at all would be for ever. */
function wholeMinutes({ durationMinutes }: TypedSanction): number {
  return Math.trunc(Number(durationMinutes)) || 0;
}

/**
 * What the member list's dialog asks for. Without a duration a ban is for ever, while a mute or a
 * deafening, which can't be without one, lasts ten minutes.
 */
export function sanctionOf(action: ModerationAction, typed: TypedSanction): Sanction {
  const lasts = action === "mute" || action === "deafen";
  return {
    reason: typed.reason || undefined,
    durationMinutes: typed.durationMinutes
      ? wholeMinutes(typed)
      : lasts
        ? DEFAULT_MINUTES
        : undefined,
  };
}

/** One mute closes both microphone and chat, whichever of the two was meant. */
export type VoiceModerationAction = "kick" | "ban" | "deafen" | "voice-mic" | "chat-lock";
export type SanctionMode = "temporary" | "permanent" | "disable";

const DEFAULT_VOICE_MINUTES = 60;

/** What the dialog of the people in voice channels asks for. */
export function voiceSanctionOf(
  action: VoiceModerationAction,
  mode: SanctionMode,
  typed: TypedSanction,
): [ModerationAction, Sanction] {
  const reason = typed.reason.trim() || undefined;
  const isEmpty = Number(typed.durationMinutes) === 0;
  const temporary = isEmpty ? DEFAULT_VOICE_MINUTES : wholeMinutes(typed);
  if (action === "kick") return ["kick", { reason }];
  if (action === "ban") {
    return ["ban", mode === "permanent" ? { reason } : { reason, durationMinutes: temporary }];
  }
  const isDeafening = action === "deafen";
  if (mode === "disable") return [isDeafening ? "undeafen" : "unmute", {}];
  const durationMinutes = mode === "permanent" ? FOREVER_DURATION_MINUTES : temporary;
  return [isDeafening ? "deafen" : "mute", { reason, durationMinutes }];
}
