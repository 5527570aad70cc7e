import {
  banMember,
  deafenMember,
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

interface Typed {
  reason: string;
  /** Digits only. */
  durationMinutes: string;
}

/**
 * What the member list's dialog asks for. Without a duration a ban is for ever, while a mute or a
 * deafening, which can't be without one, lasts ten minutes.
 */
export function sanctionOf(action: ModerationAction, typed: Typed): Sanction {
  const minutes = Number(typed.durationMinutes);
  const lasts = action === "mute" || action === "deafen";
  return {
    reason: typed.reason || undefined,
    durationMinutes: lasts
      ? minutes || DEFAULT_MINUTES
      : typed.durationMinutes
        ? minutes
        : undefined,
  };
}
