import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { attempt } from "../../core/api/attempt";
import type { AttemptState } from "../../core/api/attempt";
import { getChannelPermissions, setChannelPermissions } from "../../core/api/channels";
import { SERVICE_SILENT } from "../../core/api/refusal";
import { pageClock } from "../../core/clock";
import type { Clock } from "../../core/clock";
import type { Channel, Id, PermissionOverride } from "../../core/records";
import { isShownBy, normalizeOverrides } from "../permissionOverrides";
import { applyPrivacyToOverrides, buildPrivacyKeys, isPrivateByOverrides } from "./privacy";

const NOTICE_MS = 2000;

/** What the dialog of one channel knows of it. */
export interface ChannelSettings extends AttemptState {
  /** Null until the service has told: nothing can be switched before. */
  readonly isPrivate: boolean | null;
  /** The user would hide the channel from himself, and is asked first. */
  readonly isAsking: boolean;
  /** What has just been done. */
  readonly notice: string | null;
  readonly load: () => Promise<void>;
  readonly togglePrivacy: (answer?: { isSure: boolean }) => Promise<void>;
  readonly closeQuestion: () => void;
  /** Shows a notice for a moment. */
  readonly tell: (notice: string) => void;
}

interface Dependencies {
  channel: Pick<Channel, "id" | "type">;
  /** The role that privacy is about; null when the guild has none. */
  everyoneId: Id | null;
  /** The user's own roles; null for the owner, from whom nothing can be hidden. */
  ownRoleIds: () => readonly Id[] | null;
  /** The page's own unless a test says otherwise. */
  clock?: Clock;
}

export function createChannelSettings({
  channel,
  everyoneId,
  ownRoleIds,
  clock = pageClock,
}: Dependencies): StoreApi<ChannelSettings> {
  const keys = buildPrivacyKeys(channel.type);
  let endNotice = (): void => {};

  return createStore<ChannelSettings>((set, get) => {
    const readOverrides = async () => normalizeOverrides(await getChannelPermissions(channel.id));
    function hidesFromUser(rows: PermissionOverride[]): boolean {
      const roleIds = ownRoleIds();
      return roleIds !== null && isShownBy(rows, { everyoneId, roleIds }) === false;
    }
    const showPrivacy = (rows: PermissionOverride[]) =>
      set({ isPrivate: isPrivateByOverrides(rows, everyoneId, keys) });
    return {
      busy: false,
      error: null,
      isPrivate: null,
      isAsking: false,
      notice: null,
      async load() {
        await attempt(readOverrides, {
          show: set,
          failure: "Не удалось загрузить настройки канала.",
          take: showPrivacy,
        });
      },
      async togglePrivacy({ isSure } = { isSure: false }) {
        const { busy, isPrivate, tell } = get();
        if (busy || isPrivate === null || everyoneId === null) return;
        const store = async () => {
          // The whole list is replaced, with what others have decided since the dialog opened.
          const overrides = await readOverrides();
          const changed = applyPrivacyToOverrides(overrides, everyoneId, keys, !isPrivate);
          if (!isPrivate && !isSure && hidesFromUser(changed)) return null;
          await setChannelPermissions(channel.id, changed);
          return changed;
        };
        await attempt(store, {
          show: set,
          failure: "Не удалось сохранить настройки.",
          silence: SERVICE_SILENT,
          take(changed) {
            set({ isAsking: changed === null });
            if (changed === null) return;
            showPrivacy(changed);
            tell("Настройки сохранены");
          },
        });
      },
      closeQuestion: () => set({ isAsking: false, error: null }),
      tell(notice) {
        endNotice();
        set({ notice });
        endNotice = clock.after(NOTICE_MS, () => set({ notice: null }));
      },
    };
  });
}
