/*
 * Holds what the home page shows of others: the guilds and dialogs as two readings with stores of
 * their own, and beside them the voice notices and the chosen servers. Gateway events carry no
 * data into the lists; they ask a pacer, and that reloads the list concerned. A new guild list is
 * then looked through for newcomers in voice rooms, and a new dialog list decides which rooms are
 * held for group calls. Nothing is loaded or followed before `start` is called, and its result
 * ends the following.
 */
import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { getDialogsPage } from "../core/api/dialogs";
import { createReading } from "../core/api/reading";
import type { Reading } from "../core/api/reading";
import type { Clock } from "../core/clock";
import type { DialogRooms } from "../core/dialogs/dialogRooms";
import type { EventSource } from "../core/gateway/listenTo";
import { listenTo } from "../core/gateway/listenTo";
import { changesMembers, createMyGuilds, GUILDS_PERIOD_MS } from "../core/guilds/myGuilds";
import { onDialogMessage } from "../core/notices/dialogNotices";
import { createPacer } from "../core/pacer";
import type { FriendsState } from "../core/people/friendsStore";
import { reasonsOf, toId } from "../core/recordFields";
import type { Sync } from "../core/recordFields";
import type { Dialog, Guild, Id } from "../core/records";
import type { SessionSource } from "../core/session/whileSignedIn";
import { whenChanged } from "../core/whenChanged";
import { groupDialogsOf } from "./activity/groupCalls";
import { NOTHING_NOTICED, noticeVoices } from "./activity/voiceNotices";
import type { VoiceMemory } from "./activity/voiceNotices";
import {
  chosenServers,
  SHOWN_LIMIT,
  shownIdsOf,
  splitByOwner,
  toggled,
} from "./servers/shownServers";

/** What the home page shows of others, kept up to date by their events. */
export interface HomeState {
  /**
   * A store inside the store: a new list does not notify those who subscribe to the home state, so
   * whoever draws it must subscribe to this one.
   */
  guilds: StoreApi<Reading<readonly Guild[]>>;
  dialogs: StoreApi<Reading<readonly Dialog[]>>;
  /** Who has lately entered a voice room of one of the guilds. */
  voices: VoiceMemory;
  /** The own servers that the user wants to see; see `shownIdsOf`. */
  chosenIds: readonly Id[];
  toggleServer: (guildId: Id) => void;
  /** The new server comes first, whichever were chosen. */
  showFounded: (guild: Guild) => void;
  /** Reads everything and follows the events until the result is called. */
  start: () => () => void;
}

/**
 * Friends and rooms are asked for their state when it is needed and are not subscribed to here.
 */
interface Dependencies {
  gateway: EventSource;
  session: SessionSource;
  friends: Pick<StoreApi<FriendsState>, "getState">;
  rooms: Pick<StoreApi<DialogRooms>, "getState">;
  clock: Clock;
  random?: () => number;
}

/** Events come in bursts: what belongs to one change is read at once. */
const CHANGE_MS = 240;
const PRESENCE_MS = 600;

export function createHome({
  gateway,
  session,
  friends,
  rooms,
  clock,
  random = Math.random,
}: Dependencies): StoreApi<HomeState> {
  const guilds = createMyGuilds();
  const dialogs = createReading<readonly Dialog[]>({
    initial: [],
    // Only the first page is taken.
    read: async () => (await getDialogsPage({ force: true })).items,
    failure: "Не удалось загрузить чаты.",
  });
  // Asked anew at each call, because the user may come or change after the store was made.
  const userId = () => toId(session.getState().user?.id);

  function followEvents(): () => void {
    // Each list has a pacer of its own, so that presence and voice events can reread the guilds
    // and leave the dialogs alone.
    const guildsPacer = createPacer(clock, GUILDS_PERIOD_MS, guilds.getState().reload);
    const dialogsPacer = createPacer(clock, GUILDS_PERIOD_MS, dialogs.getState().reload);
    const readPresence = (): void => guildsPacer.ask(PRESENCE_MS);
    function readAll(): void {
      guildsPacer.ask(CHANGE_MS);
      dialogsPacer.ask(CHANGE_MS);
    }
    // "voice" anywhere among the reasons is enough to reread the guilds alone, without the usual
    // 240 ms; any other event rereads both lists.
    function readChanged(event?: Sync): void {
      if (reasonsOf(event).includes("voice")) guildsPacer.ask();
      else readAll();
    }

    const endListening = listenTo(gateway, {
      "guilds.sync": readChanged,
      "friends.sync": readChanged,
      "friends.request.accepted": readAll,
      "friends.friend.removed": readAll,
      "users.online": readPresence,
      "user.online": readPresence,
      "user.offline": readPresence,
      "user.status": readPresence,
      "guild.sync": (event?: Sync) => {
        // Other changes within a guild do not alter what is shown here.
        if (changesMembers(event)) guildsPacer.ask(CHANGE_MS);
      },
      connect: readAll,
    });
    const endHearing = onDialogMessage(readAll);
    // The listeners end before the pacers, so that no event can ask a pacer that has already
    // ended.
    return () => {
      endListening();
      endHearing();
      guildsPacer.end();
      dialogsPacer.end();
    };
  }

  /** The calls of groups are told in the rooms of their dialogs. */
  function holdGroups(): () => void {
    // Runs for each new dialog list; the result gives back every room that was held for the former
    // one.
    const groups = groupDialogsOf(dialogs.getState().value, userId());
    const releases = groups.map(({ id }) => rooms.getState().hold(id));
    return () => releases.forEach((release) => release());
  }

  return createStore<HomeState>((set, get) => {
    // Until the guilds are loaded their value is only the initial one and tells nothing of who is
    // in a room, so the memory stays as it was. Later each round starts from the memory that the
    // last one left.
    function noticeNewcomers(): void {
      const { value, isLoaded } = guilds.getState();
      const facts = { userId: userId(), now: clock.now(), random };
      if (isLoaded) set({ voices: noticeVoices(get().voices, value, facts) });
    }

    // Changes start from what is shown, not from what is stored. With nothing chosen and own
    // guilds 4, 7 and 9, the page shows 4 and 7; toggling 4 therefore stores 7 alone.
    function shownIds(): Id[] {
      const { own } = splitByOwner(guilds.getState().value, userId());
      return shownIdsOf(get().chosenIds, own);
    }

    function choose(chosenIds: readonly Id[]): void {
      chosenServers.write(chosenIds);
      set({ chosenIds });
    }

    return {
      guilds,
      dialogs,
      voices: NOTHING_NOTICED,
      chosenIds: chosenServers.read(),
      toggleServer: (guildId) => choose(toggled(shownIds(), guildId)),
      showFounded(founded) {
        // An event may have listed it before the answer came.
        const shown = shownIds().filter((id) => id !== founded.id);
        const isOther = ({ id }: Guild): boolean => id !== founded.id;
        // The list must know the guild before it is chosen: `shownIdsOf` drops ids that are not
        // among the own guilds. An earlier copy is taken out, so that it stands there once.
        guilds.getState().change((known) => [founded, ...known.filter(isOther)]);
        // With 4 and 7 shown, founding 9 leaves 9 and 4.
        choose([founded.id, ...shown].slice(0, SHOWN_LIMIT));
        guilds.getState().reload();
      },
      start() {
        // The followers stand before the first load, so that no result or event slips by between
        // the two.
        const ends = [
          followEvents(),
          whenChanged([dialogs], () => [dialogs.getState().value], holdGroups),
          whenChanged([guilds], () => [guilds.getState().value], noticeNewcomers),
        ];
        void friends.getState().load();
        void guilds.getState().load();
        void dialogs.getState().load();
        return () => ends.forEach((end) => end());
      },
    };
  });
}
