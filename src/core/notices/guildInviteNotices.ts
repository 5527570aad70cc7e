import { getPendingGuildInvites } from "../api/invites";
import { listenTo } from "../gateway/listenTo";
import { listOf, toId } from "../recordFields";
import type { Id, Time } from "../records";
import { raiseNotice } from "./raiseNotice";
import type { NoticeDependencies } from "./raiseNotice";
import type { NotificationData } from "./notification";

type InviteEvent = NotificationData["guild-invite"] & { createdAt?: Time | null };

export interface GuildInviteNotices {
  /** Adds entries for pending invitations that have none yet, without a toast unless `showToast` is set. */
  syncGuildInvites: (options?: { showToast?: boolean }) => Promise<void>;
  end: () => void;
}

/** Notices about invitations into guilds. An invitation may come by event and by request, and is told once. */
export function followGuildInvites(dependencies: NoticeDependencies): GuildInviteNotices {
  const known = new Set<Id>();

  function raise(event: InviteEvent | undefined, showToast: boolean): void {
    const inviteId = toId(event?.inviteId);
    if (!event || inviteId === null || known.has(inviteId)) return;
    known.add(inviteId);
    raiseNotice(
      dependencies,
      {
        type: "guild-invite",
        collapseKey: `guild-invite:${inviteId}`,
        createdAt: event.createdAt,
        data: event,
      },
      { silent: !showToast },
    );
  }

  async function syncGuildInvites({ showToast = false } = {}): Promise<void> {
    try {
      const invites = listOf(await getPendingGuildInvites());
      for (const { id, inviteId, guild, fromUser, createdAt } of invites) {
        raise({ inviteId: inviteId ?? id, guild, fromUser, createdAt }, showToast);
      }
    } catch {
      // The next change of the guilds asks again, and the invitations are listed on their own page too.
    }
  }

  const endListening = listenTo(dependencies.gateway, {
    "guild.invite": (event: InviteEvent | undefined) => raise(event, true),
    connect: () => void syncGuildInvites(),
  });
  void syncGuildInvites();
  return { syncGuildInvites, end: endListening };
}
