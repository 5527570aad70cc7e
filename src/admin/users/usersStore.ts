import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import {
  addUserCoins,
  awardUserAchievement,
  findUsers,
  setUserBlock,
  updateUserFlags,
} from "../../core/api/administration";
import type { UserFlags } from "../../core/api/administration";
import { attemptsByKey } from "../../core/api/attemptsByKey";
import type { AdminUser, Id } from "../../core/records";
import { NOTHING_READ, listReader } from "../panel/listReader";
import type { ReadList } from "../panel/listReader";
import { USUAL_DURATION, blockOrder, isBlocked } from "./blocks";
import type { BlockDuration } from "./blocks";
import {
  BETA_TESTER,
  changedBalance,
  changedByAward,
  changedByBlock,
  changedFlags,
  coinsAmount,
} from "./userChanges";

/** What staff have typed and chosen on a user's card. It survives every search. */
export interface CardInputs {
  readonly duration: BlockDuration;
  readonly reason: string;
  readonly coins: string;
}

const UNTOUCHED: CardInputs = { duration: USUAL_DURATION, reason: "", coins: "" };

export interface UsersState {
  readonly query: string;
  readonly found: ReadList<AdminUser>;
  readonly inputs: ReadonlyMap<Id, CardInputs>;
  /** Requests under way: "flags 7" for the user 7. */
  readonly running: ReadonlySet<string>;

  readonly searchFor: (query: string) => Promise<void>;
  readonly setInputs: (userId: Id, inputs: Partial<CardInputs>) => void;
  readonly toggleBlock: (user: AdminUser) => Promise<void>;
  readonly setFlags: (userId: Id, flags: UserFlags) => Promise<void>;
  readonly addCoins: (userId: Id) => Promise<void>;
  readonly awardBeta: (userId: Id) => Promise<void>;
}

export function createUsers(showError: (error: string | null) => void): StoreApi<UsersState> {
  return createStore<UsersState>((set, get) => {
    const attemptOnce = attemptsByKey<string>({
      showRunning: (running) => set({ running }),
      showError,
    });
    const search = listReader<AdminUser>({
      get: () => get().found,
      set: (found) => set({ found }),
      failure: "Не удалось найти пользователей.",
      isSearch: true,
    });

    function change(userId: Id, changes: Partial<AdminUser>): void {
      const { found } = get();
      const items = found.items.map((user) =>
        user.id === userId ? { ...user, ...changes } : user,
      );
      set({ found: { ...found, items } });
    }

    return {
      query: "",
      found: NOTHING_READ,
      inputs: new Map(),
      running: new Set(),

      async searchFor(query) {
        set({ query });
        if (query.trim()) await search.read(() => findUsers(query));
        else search.clear();
      },
      setInputs(userId, inputs) {
        const before = inputsOf(get(), userId);
        set({ inputs: new Map(get().inputs).set(userId, { ...before, ...inputs }) });
      },
      async toggleBlock(user) {
        const { duration, reason } = inputsOf(get(), user.id);
        const order = isBlocked(user)
          ? ({ blocked: false } as const)
          : blockOrder(duration, reason);
        await attemptOnce(`block ${user.id}`, () => setUserBlock(user.id, order), {
          failure: "Не удалось обновить блокировку.",
          take: (reply) => change(user.id, changedByBlock(order, reply)),
        });
      },
      async setFlags(userId, flags) {
        await attemptOnce(`flags ${userId}`, () => updateUserFlags(userId, flags), {
          failure: "Не удалось обновить статус пользователя.",
          take: (reply) => change(userId, changedFlags(reply ?? flags)),
        });
      },
      async addCoins(userId) {
        const { coins } = inputsOf(get(), userId);
        const amount = coinsAmount(coins);
        if (amount === null) {
          showError("Введите корректное количество Coins.");
          return;
        }
        await attemptOnce(`coins ${userId}`, () => addUserCoins(userId, amount), {
          failure: "Не удалось обновить Coins пользователя.",
          take(reply) {
            change(userId, changedBalance(reply));
            if (inputsOf(get(), userId).coins === coins) get().setInputs(userId, { coins: "" });
          },
        });
      },
      async awardBeta(userId) {
        await attemptOnce(`beta ${userId}`, () => awardUserAchievement(userId, BETA_TESTER), {
          failure: "Не удалось выдать достижение.",
          take: (reply) => change(userId, changedByAward(reply)),
        });
      },
    };
  });
}

export function inputsOf({ inputs }: Pick<UsersState, "inputs">, userId: Id): CardInputs {
  return inputs.get(userId) ?? UNTOUCHED;
}
