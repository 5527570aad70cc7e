import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import {
  getMyProgression,
  purchaseMyProfileStoreItem,
  setMyActiveProfileEffect,
} from "../../core/api/account";
import type { ProgressionReply } from "../../core/api/account";
import { attempt } from "../../core/api/attempt";
import { attemptsByKey } from "../../core/api/attemptsByKey";
import { newestReply } from "../../core/api/newestReply";
import { createReading } from "../../core/api/reading";
import type { Reading } from "../../core/api/reading";
import { sendOnce } from "../../core/api/sendOnce";
import { holdPageWhile } from "../../core/holdPageWhile";
import { listOf } from "../../core/recordFields";
import type { ProgressionSnapshot } from "../../core/records";
import type { AuthContextValue } from "../../core/session/AuthProvider";
import { keptForUser } from "../../core/session/keptForUser";

type Progression = ProgressionSnapshot | null;
export type ProfileSet = ProgressionSnapshot["store"]["items"][number];

export interface ProfileSets {
  /** Item keys of the sets on which something is being done. */
  readonly running: ReadonlySet<string>;
  readonly refreshing: boolean;
  readonly error: string | null;
  readonly buy: (set: ProfileSet) => Promise<void>;
  /** Others see the set's effect on the user, or see it no longer. */
  readonly wear: (set: ProfileSet, isWorn: boolean) => Promise<void>;
  readonly refresh: () => Promise<void>;
}

const FAILURE = "Не удалось обновить прогрессию.";

/** The account's progression, and the sets for the own profile that are bought and worn with it. */
export const progressionOf = keptForUser((session) => {
  const progression = createReading<Progression>({
    initial: null,
    read: async () => (await getMyProgression()) || null,
    failure: "Не удалось загрузить прогрессию.",
  });
  const sets = createProfileSets(session, progression);
  holdPageWhile(sets, ({ running }) => running.size > 0);
  return { progression, sets };
});

function createProfileSets(
  session: StoreApi<AuthContextValue>,
  progression: StoreApi<Reading<Progression>>,
): StoreApi<ProfileSets> {
  const beginChange = newestReply();

  return createStore<ProfileSets>((set, get) => {
    const attemptOnce = attemptsByKey<string>({
      showRunning: (running) => set({ running }),
      showError: (error) => set({ error }),
    });

    /** `result` is what will be true of the set. */
    async function change(
      { itemKey }: ProfileSet,
      result: Partial<Pick<ProfileSet, "owned" | "active">>,
      send: () => Promise<ProgressionReply>,
    ): Promise<void> {
      async function sendAndRead(): Promise<void> {
        const isNewest = beginChange();
        const isDone = async (): Promise<boolean> =>
          isAs(
            result,
            setsOf(await getMyProgression()).find((one) => one.itemKey === itemKey),
          );
        const reply = snapshotIn(await sendOnce({ send, isDone }));
        // Answers may overtake each other, and an older list lacks what was bought since.
        if (reply && isNewest() && !progression.getState().loading) {
          progression.setState({ value: reply });
        } else {
          // Done is done, also when the list can't be read now.
          progression.setState(({ value }) => ({ value: withResult(value, itemKey, result) }));
          await progression.getState().load();
        }
        await session.getState().refreshUser();
      }
      await attemptOnce(itemKey, sendAndRead, { failure: FAILURE });
    }

    return {
      running: new Set(),
      refreshing: false,
      error: null,
      buy: (item) => change(item, { owned: true }, () => purchaseMyProfileStoreItem(item.itemKey)),
      wear: (item, isWorn) =>
        change(item, { active: isWorn }, () =>
          setMyActiveProfileEffect(isWorn ? item.effectKey : null),
        ),
      async refresh() {
        if (get().refreshing) return;
        const isNewest = beginChange();
        const isRead = await attempt(getMyProgression, {
          show: ({ busy, error }) => set({ refreshing: busy, error }),
          failure: FAILURE,
          take(value) {
            if (isNewest()) progression.setState({ value });
          },
        });
        if (isRead) await session.getState().refreshUser();
      },
    };
  });
}

export function setsOf(progression: Progression): readonly ProfileSet[] {
  return listOf(progression?.store?.items);
}

/** The service may answer with the new progression, bare or in a field, or with nothing. */
function snapshotIn(reply: ProgressionReply): Progression {
  if (!reply) return null;
  return ("progression" in reply ? reply.progression : (reply as ProgressionSnapshot)) ?? null;
}

function isAs(result: Partial<ProfileSet>, item: ProfileSet | undefined): boolean {
  return Object.entries(result).every(
    ([name, value]) => item?.[name as keyof ProfileSet] === value,
  );
}

/** Only one set is worn at a time. */
function withResult(
  progression: Progression,
  itemKey: string,
  result: Partial<ProfileSet>,
): Progression {
  const items = setsOf(progression).map((item) => {
    if (item.itemKey === itemKey) return { ...item, ...result };
    return result.active ? { ...item, active: false } : item;
  });
  return progression && { ...progression, store: { items } };
}
