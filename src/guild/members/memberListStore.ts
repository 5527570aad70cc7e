import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { pageClock } from "../../core/clock";
import type { Clock } from "../../core/clock";
import { createPacer } from "../../core/pacer";
import { effectiveStatusOf } from "../../core/presence/effectiveStatus";
import type { PresenceStore } from "../../core/presence/presenceStore";
import { whenChanged } from "../../core/whenChanged";
import type { GuildMaps } from "../page/guildMaps";
import { orderMembers } from "./memberOrder";
import { buildMemberRows } from "./memberRows";
import type { MemberListRow } from "./memberRows";

/** Where many come and go, they change places together: nobody can read a list that never rests. */
const MOVES_PERIOD_MS = 500;

/** The guild's members in their sections, as people come and go. */
export interface MemberListState {
  readonly rows: readonly MemberListRow[];
  /** Keeps the rows up to date until the result is called; then they stay as they are. */
  readonly follow: () => () => void;
}

interface Dependencies {
  maps: StoreApi<GuildMaps>;
  presence: PresenceStore;
  /** The page's own unless a test says otherwise. */
  clock?: Clock;
}

export function createMemberList({
  maps,
  presence,
  clock = pageClock,
}: Dependencies): StoreApi<MemberListState> {
  return createStore((set) => {
    function followPeople(): () => void {
      const people = orderMembers(maps.getState());
      const isHere = (place: number): boolean => {
        const { userId, member } = people[place]!;
        return effectiveStatusOf(presence.getState(), userId, member.user.status) !== "offline";
      };
      const areHere = people.map((_, place) => isHere(place));
      const arrange = (): void => set({ rows: buildMemberRows(people, areHere) });
      const moves = createPacer(clock, MOVES_PERIOD_MS, arrange);
      const ends = people.map(({ userId }, place) =>
        presence.getState().subscribeTo(userId, () => {
          // Most changes are of another kind, and nobody moves for them.
          if (isHere(place) === areHere[place]) return;
          areHere[place] = !areHere[place];
          moves.ask();
        }),
      );
      arrange();
      return () => {
        moves.end();
        for (const end of ends) end();
      };
    }

    return {
      rows: [],
      follow: () => whenChanged([maps], () => [maps.getState().memberByUserId], followPeople),
    };
  });
}
