import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { attempt, wordsFor } from "../../core/api/attempt";
import { newestReply } from "../../core/api/newestReply";
import { SERVICE_SILENT } from "../../core/api/refusal";
import { EVERYONE } from "../../core/guilds/roleRank";
import type { Id, Role } from "../../core/records";
import { whenChanged } from "../../core/whenChanged";
import { withoutSent } from "../../core/withoutSent";
import { ordersInTurn } from "../../core/guilds/ordersInTurn";
import { mayCreateRole, mayManageRole } from "../rights";
import type { SettingsDependencies } from "../settingsDependencies";
import { exchanged, mayMoveRole, neighbourOf, rolesInOrder, withNewRole } from "./roleMoves";
import type { Direction, Moved } from "./roleMoves";
import { roleRequests } from "./roleRequests";

/** The guild's roles, for those who may manage them; for all others it stays empty. */
export interface RoleList {
  /** The most senior first. What was moved stands in its new place at once. */
  readonly roles: readonly Role[];
  readonly loading: boolean;
  /** Why they could not be read. */
  readonly error: string | null;
  /**
   * None until the list has come, then its first; after that only a press or a creation changes it. A deleted one
   * leaves its place empty: the next press there would delete another.
   */
  readonly selectedId: Id | null;
  /** Typed for a new role. */
  readonly creatingName: string;
  /** Reads them again; resolves to whether that has succeeded. */
  readonly load: () => Promise<boolean>;
  readonly select: (roleId: Id) => void;
  readonly create: () => Promise<void>;
  /** At once, without a question. */
  readonly remove: (role: Role) => Promise<void>;
  readonly move: (role: Role, direction: Direction) => Promise<void>;
  /** The service's answer to a change of a role. */
  readonly take: (role: Role) => void;
  /** Follows the service until the result is called. Each opening begins with its first role. */
  readonly open: () => () => void;
}

export function createRoleList({
  guildId,
  guild,
  rights,
  steps,
  clock,
}: SettingsDependencies): StoreApi<RoleList> {
  const requests = roleRequests({ guildId, clock });
  const { run, refuse, tell } = steps.getState();

  return createStore<RoleList>((set, get) => {
    /** As the service keeps them, and the order that is on its way to it. */
    let kept: readonly Role[] = [];
    let wanted: Moved | null = null;
    const beginReading = newestReply();
    let reading = Promise.resolve(true);
    /** The first role opens with the list, unless one was chosen before it came. */
    let isOpening = false;
    /** Grows whenever a role is chosen or changed: a new one that comes late must not lead away from it. */
    let choices = 0;

    function show(roles: readonly Role[], selectedId = get().selectedId): void {
      kept = roles;
      set({ roles: rolesInOrder(kept, wanted), selectedId });
    }

    /** A reading that began before the change may not know of it. */
    function change(roles: readonly Role[], selectedId?: Id): void {
      show(roles, selectedId);
      if (get().loading) void get().load();
    }

    /** Whoever has lost the right was refused already, and can't try again. */
    function dropReading(): void {
      beginReading();
      set({ loading: false, error: null });
    }

    const order = ordersInTurn<Moved>({
      send: (moved) => requests.arrange(moved),
      show(moved) {
        wanted = moved;
        show(kept);
      },
      take(moved) {
        tell("role order", null);
        change(rolesInOrder(kept, moved));
      },
      refuse(refusal) {
        tell(
          "role order",
          wordsFor(refusal, { failure: "Не удалось поменять порядок.", silence: SERVICE_SILENT }),
        );
        // Without an answer nobody knows which order holds.
        void get().load();
      },
    });

    return {
      roles: [],
      loading: false,
      error: null,
      selectedId: null,
      creatingName: "",

      load() {
        const isCurrent = beginReading();
        const result: Promise<boolean> = attempt(requests.read, {
          isCurrent,
          show: ({ busy, error }) => set({ loading: busy, error }),
          take(roles) {
            show(roles, isOpening ? roles[0]?.id : undefined);
            isOpening = false;
          },
          failure: "Не удалось загрузить роли.",
        }).then((isDone) => (isCurrent() || reading === result ? isDone : reading));
        reading = result;
        return result;
      },
      select(selectedId) {
        isOpening = false;
        choices += 1;
        set({ selectedId });
      },

      async create() {
        const { creatingName } = get();
        const name = creatingName.trim();
        if (!name) return;
        if (!mayCreateRole(rights.getState())) {
          refuse("Недостаточно прав для создания роли.");
          return;
        }
        const choicesBefore = choices;
        await run("new role", () => requests.create(name, kept), {
          failure: "Не удалось создать роль.",
          take(role) {
            isOpening = false;
            const selectedId = choices === choicesBefore ? role.id : undefined;
            change(withNewRole(kept, role), selectedId);
            set({ creatingName: withoutSent(get().creatingName, creatingName) });
            // Where the others stand now, the service knows best.
            void get().load();
          },
        });
      },

      async remove(role) {
        if (role.name === EVERYONE) return;
        if (!mayManageRole(rights.getState(), role)) {
          refuse("Недостаточно прав для удаления роли.");
          return;
        }
        await run(`role ${role.id}`, () => requests.remove(role), {
          failure: "Не удалось удалить роль.",
          take: () => change(kept.filter(({ id }) => id !== role.id)),
        });
      },

      async move(role, direction) {
        const { roles } = get();
        const neighbour = neighbourOf(roles, role, direction);
        if (!neighbour) return;
        if (!mayMoveRole(rights.getState(), roles, role, direction)) {
          refuse("Недостаточно прав для изменения порядка ролей.");
          return;
        }
        await order(exchanged(roles, wanted, role, neighbour));
      },

      take: (role) => change(kept.map((held) => (held.id === role.id ? role : held))),

      open() {
        isOpening = true;
        // The one that was open last would give way to the first just when it is pressed.
        set({ selectedId: null });
        return whenChanged(
          [guild, rights],
          // The page hears of changes to the roles, and its own list changes with them.
          () => [rights.getState().canManageRoles, guild.getState().roles],
          (canManageRoles) => {
            if (!canManageRoles) return undefined;
            void get().load();
            return dropReading;
          },
        );
      },
    };
  });
}
