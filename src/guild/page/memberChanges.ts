import { attempt } from "../../core/api/attempt";
import { CHANGE_UNKNOWN, SERVICE_SILENT } from "../../core/api/refusal";
import { assignRole, unassignRole } from "../../core/api/roles";
import type { Clock } from "../../core/clock";
import type { Gateway } from "../../core/gateway/listenTo";
import type { Id } from "../../core/records";
import { refusalOn, whileOpen } from "./channelChanges";
import type { ChangeDependencies } from "./channelChanges";

export interface VoiceMove {
  userId: Id;
  fromChannelId: Id;
  toChannelId: Id;
}

export interface RoleChange {
  /** Of the member record. */
  memberId: Id;
  roleId: Id;
  /** Whether the member has the role now. */
  hasRole: boolean;
}

/** What managers do with members at a press. A refusal is told in the line above the page. */
export interface MemberChanges {
  /** The member's own client follows, and so do the lists of the two channels. */
  readonly moveVoiceMember: (move: VoiceMove) => void;
  readonly toggleRole: (change: RoleChange) => Promise<void>;
}

interface Dependencies extends ChangeDependencies {
  gateway: Gateway;
  clock: Pick<Clock, "after">;
}

/** The service acknowledges what it is told about voice rooms within it. */
const ANSWER_LIMIT_MS = 10_000;

export function memberChanges({ guild, gates, gateway, clock }: Dependencies): MemberChanges {
  return {
    moveVoiceMember(move) {
      if (!gates().canMoveVoiceMembers || move.fromChannelId === move.toChannelId) return;
      const isOpen = whileOpen(guild);
      const refuse = (reason?: string | null): void =>
        guild.setState({ refusal: reason || "Не удалось переместить участника." });
      guild.setState({ refusal: null });
      // Kept for the next connection, it would move somebody who has long been elsewhere.
      if (!gateway.connected) {
        refuse();
        return;
      }
      const endWaiting = clock.after(ANSWER_LIMIT_MS, () => isOpen() && refuse(CHANGE_UNKNOWN));
      gateway.emit("voice.moveMember", move, (reply?: { error?: string | null }) => {
        endWaiting();
        if (isOpen() && typeof reply?.error === "string") refuse(reply.error);
      });
    },

    async toggleRole({ memberId, roleId, hasRole }) {
      if (!gates().canManageRoles) return;
      const change = hasRole ? unassignRole : assignRole;
      await attempt(() => change(roleId, memberId), {
        isCurrent: whileOpen(guild),
        take: () => void guild.getState().refreshMembers(),
        failure: "Не удалось изменить роль.",
        silence: SERVICE_SILENT,
        show: refusalOn(guild),
      });
    },
  };
}
