import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { attempt } from "../../core/api/attempt";
import type { AttemptState } from "../../core/api/attempt";
import { attemptsByKey } from "../../core/api/attemptsByKey";
import { buildGuildInviteLink, createInvite, inviteFriendToGuild } from "../../core/api/invites";
import type { Id } from "../../core/records";

/** The ways into the guild that a member opens to others. `busy` is about the link. */
export interface Invitation extends AttemptState {
  readonly lifetime: "timed" | "permanent";
  /** As typed; so is the limit of uses. Emptied, the link has no end. */
  readonly durationMinutes: string;
  readonly maxUses: string;
  readonly link: string | null;
  readonly sendingIds: ReadonlySet<Id>;
  /** The friends who were invited since the dialog opened. */
  readonly invitedIds: ReadonlySet<Id>;
  readonly createLink: () => Promise<void>;
  readonly inviteFriend: (friendId: Id) => Promise<void>;
}

interface Dependencies {
  guildId: Id;
  /** Gets each new link at once. */
  onLink: (link: string) => void;
}

export function createInvitation({ guildId, onLink }: Dependencies): StoreApi<Invitation> {
  return createStore<Invitation>((set, get) => {
    const inviteOnce = attemptsByKey<Id>({
      showRunning: (sendingIds) => set({ sendingIds }),
      showError: (error) => set({ error }),
    });
    return {
      busy: false,
      error: null,
      lifetime: "timed",
      durationMinutes: "60",
      maxUses: "0",
      link: null,
      sendingIds: new Set(),
      invitedIds: new Set(),
      async createLink() {
        const { lifetime, durationMinutes, maxUses } = get();
        const expiresInMinutes = lifetime === "timed" ? durationMinutes : null;
        const minutes = Number(expiresInMinutes);
        // Whoever has typed "1:30" wants no link without an end, and with "0.5" none that has ended.
        if (!(minutes === 0 || minutes >= 1)) {
          set({ error: "Укажите срок жизни ссылки в минутах (минимум 1)." });
          return;
        }
        await attempt(() => createInvite(guildId, { maxUses, expiresInMinutes }), {
          show: set,
          failure: "Не удалось создать приглашение.",
          take({ code }) {
            const link = buildGuildInviteLink(code);
            set({ link });
            onLink(link);
          },
        });
      },
      async inviteFriend(friendId) {
        await inviteOnce(friendId, () => inviteFriendToGuild(guildId, friendId), {
          failure: "Не удалось пригласить друга.",
          take({ alreadyMember }) {
            if (alreadyMember) set({ error: "Пользователь уже на сервере." });
            else set(({ invitedIds }) => ({ invitedIds: new Set(invitedIds).add(friendId) }));
          },
        });
      },
    };
  });
}
