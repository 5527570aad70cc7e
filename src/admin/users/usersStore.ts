/*
 * Keeps what the staff's view of users works with: the search, the users found, the inputs on
 * their cards, the gifts in doubt and the requests under way. An action that alters a user runs
 * through attemptOnce under a key of action and user, then merges the reply into the found list,
 * so the card changes without a new search. Inputs and doubts are kept by user id outside that
 * list, so a new search leaves them alone. Doubts and typed reasons are also stored under the
 * userId given to createUsers.
 */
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
import { createReading } from "../../core/api/reading";
import type { Reading } from "../../core/api/reading";
import { SERVICE_SILENT } from "../../core/api/refusal";
import { sendInDoubt } from "../../core/api/sendInDoubt";
import { storedDraft } from "../../core/drafts";
import { toIds } from "../../core/recordFields";
import type { AdminUser, Id } from "../../core/records";
import { withoutSent } from "../../core/withoutSent";
import { keepCardTexts } from "../panel/keepCardTexts";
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

/**
 * Stands in for whatever the inputs map lacks; inputsOf lays the touched fields over it.
 */
const UNTOUCHED: CardInputs = { duration: USUAL_DURATION, reason: "", coins: "" };

export interface UsersState {
  readonly query: string;
  readonly found: StoreApi<Reading<readonly AdminUser[]>>;
  /**
   * Holds just the fields that were touched, so read it through inputsOf to get a complete set.
   */
  readonly inputs: ReadonlyMap<Id, Partial<CardInputs>>;
  /**
   * Users whose last gift of Coins nobody has confirmed, also by a reload of the page. It leaves no trace, so
   * that staff decide whether to give again.
   */
  readonly doubtfulGifts: ReadonlySet<Id>;
  /** Requests under way: "flags 7" for the user 7. */
  readonly running: ReadonlySet<string>;

  readonly searchFor: (query: string) => Promise<void>;
  readonly setInputs: (userId: Id, inputs: Partial<CardInputs>) => void;
  readonly toggleBlock: (user: AdminUser) => Promise<void>;
  readonly setFlags: (userId: Id, flags: UserFlags) => Promise<void>;
  readonly addCoins: (userId: Id) => Promise<void>;
  /** For who decides by what is on the card. Never fails. */
  readonly readAgain: (user: AdminUser) => Promise<void>;
  readonly awardBeta: (userId: Id) => Promise<void>;
}

export function createUsers(
  showError: (error: string | null) => void,
  userId: Id | null,
): StoreApi<UsersState> {
  const storedDoubts = storedDraft({ userId, name: "admin.doubtfulGifts" }, (ids) =>
    toIds(ids as Id[]),
  );
  const store = createStore<UsersState>((set, get) => {
    const attemptOnce = attemptsByKey<string>({
      showRunning: (running) => set({ running }),
      showError,
    });
    const found = createReading<readonly AdminUser[]>({
      initial: [],
      async read() {
        // Takes the text from the state when the load runs, not from an argument, so query must be
        // set before load is called.
        const { query } = get();
        return query.trim() ? findUsers(query) : [];
      },
      failure: "Не удалось найти пользователей.",
      isSearch: true,
    });

    // Merges into the one matching user and leaves the others as the same objects; a user no
    // longer in the list changes nothing. This userId is the card's and hides the one of
    // createUsers.
    const change = (userId: Id, changes: Partial<AdminUser>): void =>
      found
        .getState()
        .change((users) =>
          users.map((user) => (user.id === userId ? { ...user, ...changes } : user)),
        );

    function setDoubt(userId: Id, isDoubtful: boolean): void {
      // A copy, because subscribers compare by identity and would not notice a set altered in
      // place.
      const doubtfulGifts = new Set(get().doubtfulGifts);
      if (isDoubtful) doubtfulGifts.add(userId);
      else doubtfulGifts.delete(userId);
      set({ doubtfulGifts });
      // State and storage are written together, so that a store created later starts with the same
      // doubts.
      storedDoubts.write([...doubtfulGifts]);
    }

    return {
      query: "",
      found,
      inputs: new Map(),
      doubtfulGifts: new Set(storedDoubts.read()),
      running: new Set(),

      async searchFor(query) {
        set({ query });
        await found.getState().load();
      },
      setInputs(userId, inputs) {
        const before = get().inputs.get(userId);
        // Merges over the earlier inputs: setting coins keeps a reason typed before.
        set({ inputs: new Map(get().inputs).set(userId, { ...before, ...inputs }) });
      },
      async toggleBlock(user) {
        const { duration, reason } = inputsOf(get(), user.id);
        // The record passed in decides the direction, so a caller must hand over the current one;
        // an outdated record could order a block where a lift was meant.
        const order = isBlocked(user)
          ? ({ blocked: false } as const)
          : blockOrder(duration, reason);
        await attemptOnce(`block ${user.id}`, () => setUserBlock(user.id, order), {
          failure: "Не удалось обновить блокировку.",
          silence: SERVICE_SILENT,
          take(reply) {
            change(user.id, changedByBlock(order, reply));
            // Read again after the reply, since more may have been typed meanwhile; withoutSent
            // gets both the present text and the one sent. Lifting a block leaves the field
            // untouched.
            const typed = inputsOf(get(), user.id).reason;
            if (order.blocked) get().setInputs(user.id, { reason: withoutSent(typed, reason) });
          },
        });
      },
      async setFlags(userId, flags) {
        await attemptOnce(`flags ${userId}`, () => updateUserFlags(userId, flags), {
          failure: "Не удалось обновить статус пользователя.",
          silence: SERVICE_SILENT,
          // Without a reply body, the flags that were asked for are taken as set.
          take: (reply) => change(userId, changedFlags(reply ?? flags)),
        });
      },
      async addCoins(userId) {
        const { coins } = inputsOf(get(), userId);
        const amount = coinsAmount(coins);
        // Null comes from an empty field, "abc", "-3" and also "0.5", which is cut to 0; none of
        // them sends a request.
        if (amount === null) {
          showError("Введите корректное количество Coins.");
          return;
        }
        // Links the gift to the user's doubt: it is set before the request goes out and cleared by
        // a confirmed gift. The earlier doubt is read too, because a refusal of this gift says
        // nothing about the one before.
        const give = (): ReturnType<typeof addUserCoins> =>
          sendInDoubt(() => addUserCoins(userId, amount), {
            read: () => get().doubtfulGifts.has(userId),
            write: (isDoubtful) => setDoubt(userId, isDoubtful),
          });
        // Passes no silence text, unlike the other actions: a gift without an answer is reported
        // as one that may have been made.
        await attemptOnce(`coins ${userId}`, give, {
          failure: "Не удалось обновить Coins пользователя.",
          take(reply) {
            change(userId, changedBalance(reply));
            // Empties the field only if it still holds what was sent: after "25" went out, a "250"
            // typed meanwhile stays.
            if (inputsOf(get(), userId).coins === coins) get().setInputs(userId, { coins: "" });
          },
        });
      },
      async readAgain({ id, email }) {
        try {
          // The search by email may return several users or none, so the id picks the right one,
          // and without a match the card stays as it is.
          const newest = (await findUsers(email)).find((one) => one.id === id);
          if (newest) change(id, newest);
        } catch {
          // The card stays as it was read last.
        }
      },
      async awardBeta(userId) {
        await attemptOnce(`beta ${userId}`, () => awardUserAchievement(userId, BETA_TESTER), {
          failure: "Не удалось выдать достижение.",
          silence: SERVICE_SILENT,
          take: (reply) => change(userId, changedByAward(reply)),
        });
      },
    };
  });
  // Covers the reason alone; the coins and duration typed on a card are gone with the store.
  keepCardTexts(store, { userId, cards: "inputs", texts: ["reason"] });
  return store;
}

export function inputsOf({ inputs }: Pick<UsersState, "inputs">, userId: Id): CardInputs {
  return { ...UNTOUCHED, ...inputs.get(userId) };
}
