/*
 * Keeps the state of the category settings and carries out moving, renaming, deleting and
 * creating. Each of the four methods checks the rights, sends its request through tellStatus, and
 * on success brings the page's own list up to date. An order shows at once through wanted, whereas
 * names and deletions show only after the service has agreed. The categories themselves stay in
 * the guild's store, so categoriesInOrder has to merge both for display and before each move.
 */
import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { wordsFor } from "../../core/api/attempt";
import {
  deleteChannelCategory,
  reorderChannelCategories,
  updateChannelCategory,
} from "../../core/api/categories";
import { removeOnce } from "../../core/api/listedOnce";
import { SERVICE_SILENT } from "../../core/api/refusal";
import type { ChannelCategory, Id } from "../../core/records";
import { withoutSent } from "../../core/withoutSent";
import { ordersInTurn } from "../../core/guilds/ordersInTurn";
import type { Places } from "../../core/guilds/ordersInTurn";
import type { OpenGuild } from "../openGuild";
import type { SettingsDependencies } from "../settingsDependencies";

const STATUS_SHOWN_MS = 2000;

export type SaveStatus = "idle" | "saving" | "saved" | "error";

/** Changes of the guild's categories. The list itself is the page's. */
export interface CategoryList {
  /** The order that is on its way to the service. */
  readonly wanted: Places | null;
  /** Deleted, though the page may not have heard of it. */
  readonly gone: ReadonlySet<Id>;
  /**
   * One status for all kinds of change together, not one for each category.
   */
  readonly status: SaveStatus;
  readonly selectedId: Id | null;
  /** The one whose name is being changed, and the name as typed: null for its own, which others may change too. */
  readonly editingId: Id | null;
  readonly editingName: string | null;
  readonly isCreating: boolean;
  readonly newName: string;
  readonly move: (category: ChannelCategory, direction: "up" | "down") => Promise<void>;
  readonly startRenaming: (category: ChannelCategory) => void;
  /** The field stays until the service has taken the name. */
  readonly rename: () => Promise<void>;
  /** At once, without a question. */
  readonly remove: (category: ChannelCategory) => Promise<void>;
  readonly create: () => Promise<void>;
}

/** In their order, with what has just been changed. */
export function categoriesInOrder(
  categories: readonly ChannelCategory[],
  { wanted, gone }: Pick<CategoryList, "wanted" | "gone">,
): ChannelCategory[] {
  // Without a pending order the map is empty, and each category keeps its own position, or 0 if it
  // has none.
  const positions = new Map(wanted?.map(({ id, position }) => [id, position]));
  // Equal positions fall back to the id, so the order is stable: ids 3, 1, 2 at 7, 2, 2 come out
  // as 1, 2, 3. Sorting works on the new array, never on the page's.
  return categories
    .filter(({ id }) => !gone.has(id))
    .map((one) => ({ ...one, position: positions.get(one.id) ?? one.position ?? 0 }))
    .sort((left, right) => left.position - right.position || left.id - right.id);
}

export function createCategoryList(dependencies: SettingsDependencies): StoreApi<CategoryList> {
  const { guildId, guild, rights, steps, clock } = dependencies;
  const { run, refuse, tell } = steps.getState();
  // Read afresh on each call, since the guild may change while a request is on its way.
  const page = (): OpenGuild => guild.getState();

  return createStore<CategoryList>((set, get) => {
    let running = 0;
    let stopFading = (): void => {};

    /** Says how the change goes that began or ended last, and falls silent after a while. */
    async function tellStatus(change: () => Promise<boolean | undefined>): Promise<void> {
      // A timer left from an earlier change would otherwise set the status to idle in the middle
      // of this one.
      stopFading();
      running += 1;
      set({ status: "saving" });
      const isDone = await change();
      running -= 1;
      // With two changes under way, the first to end leaves 1 here and the status stays at
      // "saving". The last to end decides what is shown.
      if (running > 0) return;
      // Only an explicit false counts as failure; undefined counts as saved.
      set({ status: isDone === false ? "error" : "saved" });
      stopFading = clock.after(STATUS_SHOWN_MS, () => set({ status: "idle" }));
    }

    /** The page hears of the change too, but only while its line is up. */
    function changeOnPage(change: (category: ChannelCategory) => ChannelCategory): void {
      // The page may show another guild by the time the answer comes, and these categories must
      // not be written into its list.
      if (page().guildId !== guildId) return;
      for (const one of page().categories) {
        const changed = change(one);
        // The same object back means no change, so callbacks must return their argument untouched
        // for categories they leave alone. Passing (one) => one thus writes nothing and only reads
        // the list again.
        if (changed !== one) page().upsertCategory(changed);
      }
      void page().refreshCategories();
    }

    const order = ordersInTurn({
      send: (places) => reorderChannelCategories(guildId, [...places]),
      show: (wanted) => set({ wanted }),
      take(places) {
        // Clears the words of an earlier refused order.
        tell("category order", null);
        const positions = new Map(places.map(({ id, position }) => [id, position]));
        // A category that was not part of the sent order keeps its position.
        changeOnPage((one) => ({ ...one, position: positions.get(one.id) ?? one.position }));
      },
      refuse(refusal) {
        tell(
          "category order",
          wordsFor(refusal, { failure: "Не удалось поменять порядок.", silence: SERVICE_SILENT }),
        );
        // Without an answer nobody knows which order holds.
        changeOnPage((one) => one);
      },
    });

    return {
      wanted: null,
      gone: new Set(),
      status: "idle",
      selectedId: null,
      editingId: null,
      editingName: null,
      isCreating: false,
      newName: "",

      async move(category, direction) {
        if (!rights.getState().canManageChannels) {
          refuse("Недостаточно прав для изменения порядка категорий.");
          return;
        }
        // Includes the order still on its way, so quick presses add up instead of each starting
        // from the old list.
        const listed = categoriesInOrder(page().categories, get());
        const from = listed.findIndex(({ id }) => id === category.id);
        const to = from + (direction === "up" ? -1 : 1);
        // The test for -1 matters when moving down: an unknown category would give 0 as its
        // target, which exists.
        if (from === -1 || !listed[to]) return;
        [listed[from], listed[to]] = [listed[to], listed[from]!];
        // All are numbered anew, as positions may repeat and swapping two equal ones would change
        // nothing. With ids 1, 2, 3 at 2, 2, 7, moving 3 up sends 1 at 0, 3 at 1 and 2 at 2.
        const places = listed.map(({ id }, position) => ({ id, position }));
        await tellStatus(() => order(places));
      },

      startRenaming: ({ id }) => set({ editingId: id, editingName: null }),
      async rename() {
        const { editingId, editingName } = get();
        // Nothing was typed, so the field closes without a request and a colleague's newer name
        // survives.
        if (editingName === null) {
          set({ editingId: null });
          return;
        }
        const name = editingName.trim();
        const category = page().categories.find(({ id }) => id === editingId);
        // A blank name or a category that has left the list sends nothing and leaves the field
        // open.
        if (!category || !name) return;
        if (!rights.getState().canManageChannels) {
          refuse("Недостаточно прав для изменения категорий.");
          return;
        }
        await tellStatus(() =>
          run(`category ${category.id}`, () => updateChannelCategory(category.id, name), {
            failure: "Не удалось обновить категорию.",
            silence: SERVICE_SILENT,
            take() {
              changeOnPage((one) => (one.id === category.id ? { ...one, name } : one));
              // Compared with the text as it was when sent, blanks included. Whoever typed on
              // during the request, or opened another category, keeps the field.
              const isTypedOn = get().editingName !== editingName;
              if (get().editingId === category.id && !isTypedOn) {
                set({ editingId: null });
              }
            },
          }),
        );
      },

      async remove({ id }) {
        if (!rights.getState().canManageChannels) {
          refuse("Недостаточно прав для удаления категорий.");
          return;
        }
        await tellStatus(() =>
          run(`category ${id}`, () => removeOnce(() => deleteChannelCategory(id), clock), {
            failure: "Не удалось удалить категорию.",
            take() {
              // A new set is made because the store's readers notice a change by reference. The id
              // stays in it, so a page list that still holds the category cannot bring it back.
              set(({ gone }) => ({ gone: new Set(gone).add(id) }));
              changeOnPage((one) => one);
            },
          }),
        );
      },

      async create() {
        const { newName } = get();
        const name = newName.trim();
        if (!name) return;
        if (!rights.getState().canCreateChannels) {
          refuse("Недостаточно прав для создания категорий.");
          return;
        }
        await tellStatus(() =>
          run("new category", () => page().createCategory(name), {
            failure: "Не удалось создать категорию.",
            // Text typed during the request is kept and holds the form open; if nothing is left,
            // the form closes. The new category becomes the selected one either way.
            take(category) {
              const left = withoutSent(get().newName, newName);
              set({ selectedId: category.id, newName: left, isCreating: left !== "" });
            },
          }),
        );
      },
    };
  });
}
