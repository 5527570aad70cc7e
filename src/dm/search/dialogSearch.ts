/*
 * Searches friends, groups and recent messages for the typed words and keeps the outcome in a
 * zustand store. Typing only sets the term; once start has been called, a change in the normalized
 * words, the user, the two lists or the retry counter leads to searchSoon, which waits 250 ms and
 * hands over to run. That one publishes name matches at once, then reads the dialogs one by one
 * and adds at most one message match for each. Nothing is searched before start, and the function
 * it returns ends the listening.
 */
import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { pageClock } from "../../core/clock";
import type { Clock } from "../../core/clock";
import { splitDialogsByKind } from "../../core/dialogs/dialogPeople";
import { listenTo } from "../../core/gateway/listenTo";
import type { Gateway } from "../../core/gateway/listenTo";
import type { FriendsState } from "../../core/people/friendsStore";
import { toId } from "../../core/recordFields";
import type { SessionSource } from "../../core/session/whileSignedIn";
import { whenChanged } from "../../core/whenChanged";
import type { DialogList } from "../list/dialogList";
import { createLatestMessages } from "./latestMessages";
import { messageWith, namesWith } from "./findInLists";
import type { DialogSearchResult, SearchedLists } from "./findInLists";

/** Finds friends by name, groups by title, and dialogs by their latest messages. */
export interface DialogSearch {
  /** As typed. */
  term: string;
  isSearching: boolean;
  loading: boolean;
  error: string | null;
  /** Names come at once, messages as they are read. */
  results: readonly DialogSearchResult[];
  search: (term: string) => void;
  retry: () => void;
  start: () => () => void;
}

interface Source<State> {
  getState: () => State;
  subscribe: (listener: () => void) => () => void;
}

interface Dependencies {
  gateway: Gateway;
  session: SessionSource;
  dialogs: Source<Pick<DialogList, "dialogs">>;
  friends: Source<Pick<FriendsState, "friends">>;
  clock?: Clock;
}

const WAIT_MS = 250;
/** Shorter words stand in every message. */
const MIN_MESSAGE_TERM = 2;
/**
 * Clears the outcome only: term and isSearching are set elsewhere and stay as they are.
 */
const NOTHING = { loading: false, error: null, results: [] };

export function createDialogSearch(dependencies: Dependencies): StoreApi<DialogSearch> {
  const { gateway, session, dialogs, friends, clock = pageClock } = dependencies;
  const latestMessages = createLatestMessages(gateway);
  /** What the results stand for. While the same is sought anew, they stay until the new ones are whole. */
  let shownTerm = "";
  // Lives outside the store, yet is among the watched values, so a retry of unchanged words still
  // counts as a change.
  let attempts = 0;

  const store = createStore<DialogSearch>((set, get) => {
    const wordsOf = (term: string): string => term.trim().toLowerCase();
    const searched = (): SearchedLists => ({
      friends: friends.getState().friends,
      dialogs: dialogs.getState().dialogs,
      userId: toId(session.getState().user?.id),
    });

    function searchSoon(): (() => void) | undefined {
      const term = wordsOf(get().term);
      if (!term) {
        // Forgotten so that the same word typed again counts as new; otherwise run would hold its
        // name matches back until the end.
        shownTerm = "";
        set(NOTHING);
        return undefined;
      }
      // Cancelling stops a timer that hasn't fired; the flag stops a run that is already waiting
      // for messages.
      let isCurrent = true;
      const cancel = clock.after(WAIT_MS, () => void run(term, () => isCurrent));
      return () => {
        isCurrent = false;
        cancel();
      };
    }

    async function run(term: string, isCurrent: () => boolean): Promise<void> {
      // One snapshot serves the whole run, so names and messages are matched against the same
      // lists.
      const lists = searched();
      let results = namesWith(term, lists);
      // Compared before shownTerm is overwritten on the next line, or it would be true every time.
      const isAnew = term === shownTerm;
      shownTerm = term;
      set(isAnew ? { loading: true } : { results, error: null, loading: true });
      let error: string | null = null;
      try {
        const { direct, group } = splitDialogsByKind(lists.dialogs, lists.userId);
        // A one-letter term gets an empty list here and so ends with names alone; from two letters
        // on, direct dialogs are read before groups.
        for (const dialog of term.length < MIN_MESSAGE_TERM ? [] : [...direct, ...group]) {
          const messages = await latestMessages.of(dialog.id);
          // An outdated run leaves without touching the store, which by now belongs to a newer
          // term.
          if (!isCurrent()) return;
          const result = messageWith(term, messages, dialog, lists.userId);
          if (result) results = [...results, result];
          if (result && !isAnew) set({ results });
        }
      } catch {
        // The others would not be answered either.
        error = "Не удалось выполнить поиск.";
      }
      // Matches found before a failure stay on show beside the error.
      if (isCurrent()) set({ results, error, loading: false });
    }

    return {
      term: "",
      isSearching: false,
      ...NOTHING,
      // For " Ann " the term keeps its spaces while the words sought are "ann"; a term of spaces
      // alone doesn't count as searching.
      search: (term) => set({ term, isSearching: wordsOf(term) !== "" }),
      retry() {
        // Raised before set, because set notifies the watcher below, which reads the counter.
        attempts += 1;
        set({ error: null, loading: true });
      },
      start() {
        const ends = [
          latestMessages.start(),
          listenTo(gateway, { connect: latestMessages.forget }),
          whenChanged(
            [store, dialogs, friends, session],
            () => {
              // The fields are listed singly, since searched builds a new object on each call.
              const { userId, ...lists } = searched();
              return [wordsOf(get().term), userId, lists.friends, lists.dialogs, attempts];
            },
            searchSoon,
          ),
        ];
        return () => ends.forEach((end) => end());
      },
    };
  });
  return store;
}
