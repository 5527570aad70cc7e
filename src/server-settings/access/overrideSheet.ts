import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { attempt } from "../../core/api/attempt";
import { getCategoryPermissions, setCategoryPermissions } from "../../core/api/categories";
import { getChannelPermissions, setChannelPermissions } from "../../core/api/channels";
import { newestInTurn } from "../../core/api/newestInTurn";
import { SERVICE_SILENT } from "../../core/api/refusal";
import { EVERYONE, roleIdsOf } from "../../core/guilds/roleRank";
import { toId } from "../../core/recordFields";
import type { PermissionOverride } from "../../core/records";
import { isShownBy, normalizeOverrides } from "../../guild/permissionOverrides";
import type { RoleList } from "../roles/roleList";
import type { SettingsDependencies } from "../settingsDependencies";
import type { AccessItem } from "./accessItem";
import { overridesOf, statesOf, withDecision } from "./overrideStates";
import type { Decision, OverrideStates } from "./overrideStates";

/** A series of presses goes out once, when the hand rests. */
const REST_MS = 700;

/**
 * What roles may do in one channel or category. It belongs to that one alone: whatever else is looked at
 * meanwhile, it goes on saving its own changes.
 */
export interface OverrideSheet {
  /** Null until the service has told them; nothing can be changed before. */
  readonly states: OverrideStates | null;
  readonly loading: boolean;
  /** Why they could not be read. */
  readonly error: string | null;
  readonly status: "saved" | "saving" | "error";
  /** Something is not saved yet. */
  readonly isDirty: boolean;
  /** Also when others may have changed them. */
  readonly load: () => Promise<void>;
  /** Would hide the channel from the user himself, and waits for his word. */
  readonly question: Decision | null;
  /** Saved by itself. */
  readonly decide: (decision: Decision, answer?: { isSure: boolean }) => void;
  readonly closeQuestion: () => void;
  /** Saves at once what waits to be saved. */
  readonly save: () => Promise<void>;
  /** The page ends: what waits is sent as it is known here, since no answer will come any more. */
  readonly saveLast: () => void;
}

interface Dependencies extends Pick<
  SettingsDependencies,
  "steps" | "rights" | "clock" | "guild" | "session"
> {
  roles: StoreApi<RoleList>;
}

export function createOverrideSheet(
  item: AccessItem,
  { steps, rights, clock, guild, session, roles }: Dependencies,
): StoreApi<OverrideSheet> {
  const { refuse, tell } = steps.getState();
  /** What the channel's category decides, where the channel itself doesn't. */
  let above: PermissionOverride[] = [];

  async function readAbove(): Promise<void> {
    if (item.type === "category") return;
    const categoryId = guild.getState().channels.find(({ id }) => id === item.id)?.category?.id;
    above = categoryId ? normalizeOverrides(await getCategoryPermissions(categoryId)) : [];
  }

  /** Whether the user himself sees the channel, or the channels of the category. */
  function isInSight(states: OverrideStates): boolean {
    const { members, guildPermissions } = guild.getState();
    const known = roles.getState().roles;
    const viewer = {
      everyoneId: known.find(({ name }) => name === EVERYONE)?.id ?? null,
      roleIds: roleIdsOf(members, toId(session.getState().user?.id)),
    };
    return (
      isShownBy(overridesOf(states, known), viewer) ??
      isShownBy(above, viewer) ??
      guildPermissions.has("channel.view")
    );
  }

  function hidesFromUser(before: OverrideStates, after: OverrideStates): boolean {
    const { channels } = guild.getState();
    const isThere = channels.some(({ id, category }) =>
      item.type === "category" ? category?.id === item.id : id === item.id,
    );
    return isThere && !rights.getState().isOwner && isInSight(before) && !isInSight(after);
  }

  return createStore<OverrideSheet>((set, get) => {
    /** Others may have changed them since the last reading began. */
    let isReadingWanted = false;
    let stopWaiting = (): void => {};
    /** Not stored yet: it stands over whatever is read meanwhile. */
    let decided: readonly Decision[] = [];
    let isSaving = false;
    let saveCount = 0;

    async function send(): Promise<void> {
      saveCount += 1;
      let sent = 0;
      async function store(): Promise<void> {
        // The whole list is replaced, with what others have decided since it was read.
        const rows = await readOverrides(item, roles);
        const states = decided.reduce(withDecision, statesOf(rows));
        sent = decided.length;
        set({ states });
        await storeOverrides(item, overridesOf(states, roles.getState().roles));
      }
      set({ status: "saving" });
      const isDone = await attempt(store, {
        show: ({ busy, error }) => busy || tell(item.key, error),
        failure: "Не удалось сохранить доступ.",
        silence: SERVICE_SILENT,
      });
      if (isDone) decided = decided.slice(sent);
      const isDirty = decided.length > 0;
      set({ isDirty, status: isDone ? (isDirty ? "saving" : "saved") : "error" });
    }
    const sendInTurn = newestInTurn<void>(send);

    return {
      states: null,
      loading: false,
      error: null,
      status: "saved",
      isDirty: false,
      question: null,

      async load() {
        isReadingWanted = true;
        // The page hears of each channel of a category by itself: one reading more does for all of them.
        while (isReadingWanted && !isSaving && !get().loading) {
          isReadingWanted = false;
          const savesBefore = saveCount;
          const read = async () =>
            (await Promise.all([readOverrides(item, roles), readAbove()]))[0];
          await attempt(read, {
            show: ({ busy, error }) => set({ loading: busy, error }),
            failure: "Не удалось загрузить права доступа.",
            take(rows) {
              // What was read beside a save may be older than it.
              if (saveCount !== savesBefore) isReadingWanted = true;
              else set({ states: decided.reduce(withDecision, statesOf(rows)) });
            },
          });
        }
      },

      decide(decision, { isSure } = { isSure: false }) {
        const { states, save } = get();
        if (!states) return;
        const changed = withDecision(states, decision);
        if (!isSure && hidesFromUser(states, changed)) {
          set({ question: decision });
          return;
        }
        decided = [...decided, decision];
        set({ states: changed, isDirty: true, status: "saving", question: null });
        stopWaiting();
        stopWaiting = clock.after(REST_MS, () => void save());
      },

      closeQuestion: () => set({ question: null }),

      async save() {
        stopWaiting();
        if (!get().isDirty) return;
        if (!rights.getState().canManageChannels) {
          refuse("Недостаточно прав для управления доступом к каналам.");
          set({ status: "error" });
          return;
        }
        isSaving = true;
        await sendInTurn();
        isSaving = false;
        if (isReadingWanted) void get().load();
      },
      saveLast() {
        const { isDirty, states } = get();
        if (!isDirty || !states || !rights.getState().canManageChannels) return;
        // If the page comes back after all, it saves in the ordinary way and tells how that went.
        storeOverrides(item, overridesOf(states, roles.getState().roles)).catch(() => undefined);
      },
    };
  });
}

/** Rows may name a role that was made a moment ago: then the roles are read again, for who may read them. */
async function readOverrides(
  { type, id }: AccessItem,
  roles: StoreApi<RoleList>,
): Promise<PermissionOverride[]> {
  const read = type === "category" ? getCategoryPermissions : getChannelPermissions;
  const rows = normalizeOverrides(await read(id));
  const known = new Set(roles.getState().roles.map((role) => role.id));
  if (rows.every(({ roleId }) => known.has(roleId))) return rows;
  if (!(await roles.getState().load())) throw new Error("The roles of the rows are not known.");
  return rows;
}

function storeOverrides({ type, id }: AccessItem, rows: PermissionOverride[]): Promise<void> {
  return type === "category" ? setCategoryPermissions(id, rows) : setChannelPermissions(id, rows);
}
