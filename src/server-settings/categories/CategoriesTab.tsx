/*
 * Shows the guild's categories in order, with a line on how saving goes and a place to create a
 * new one. The categories come from the open guild, while the pending order, deletions, selection
 * and typed names come from the category list store, and both are merged on each render. Rights
 * decide which controls work, but the list itself stays visible without them. The buttons here
 * write small states straight into the store and leave requests to its methods.
 */
import { Check, CircleAlert, FolderPlus } from "lucide-react";
import { useStore } from "zustand";
import { SettingsCard } from "../../ui/settings/SettingsCard";
import { counted } from "../../core/plural";
import { RightsNote } from "../RightsNote";
import { useGeneralForm } from "../general/useGeneralForm";
import { useOpenGuild, useRights, useServerSettings } from "../serverSettings";
import { CategoryCard } from "./CategoryCard";
import { categoriesInOrder } from "./categoryList";
import type { SaveStatus } from "./categoryList";
import { CategoryNameForm } from "./CategoryNameForm";
import "./categories.css";

export function CategoriesTab() {
  const { categories: list } = useServerSettings();
  const { wanted, gone, selectedId, status } = useStore(list);
  const categories = categoriesInOrder(
    useOpenGuild((guild) => guild.categories),
    { wanted, gone },
  );
  const noteOf = useNotes();
  const canManage = useRights((rights) => rights.canManageChannels);
  // The selected category may have been deleted, or none chosen yet. The first row then counts as
  // active, so a list with rows has an active one.
  const isListed = categories.some(({ id }) => id === selectedId);
  return (
    <>
      {!canManage && <RightsNote>У вас нет прав на управление категориями и каналами.</RightsNote>}
      <SettingsCard title="Категории" aside={<SaveLine status={status} />}>
        {categories.length === 0 && <p className="muted">Категорий пока нет.</p>}
        <ul className="server-categories" tabIndex={-1}>
          {categories.map((category, place) => (
            <CategoryCard
              key={category.id}
              category={category}
              note={noteOf(category.id)}
              isActive={isListed ? category.id === selectedId : place === 0}
              canManage={canManage}
            />
          ))}
        </ul>
        <div className="grid" tabIndex={-1}>
          <CategoryCreation />
        </div>
      </SettingsCard>
    </>
  );
}

/** What stands below a category's name. */
function useNotes(): (categoryId: number) => string {
  // Returns a function rather than a text, so that the hooks run once per render and not once for
  // each row of a changing list.
  const channels = useOpenGuild((guild) => guild.channels);
  const { systemChannelId } = useGeneralForm().fields;
  // The form keeps the id as a string, hence the conversion. It is the same field that the choice
  // of system channel shows.
  const system = channels.find(({ id }) => String(id) === systemChannelId);
  return (categoryId) => {
    // The system channel's note takes the place of the count. A channel without a category matches
    // no row.
    if (system?.category?.id === categoryId) return "Обязательный системный канал";
    const texts = channels.filter(
      ({ type, category }) => type === "text" && category?.id === categoryId,
    );
    // The three forms follow Russian plurals: 1 and 21 take the first, 2 the second, 0, 5 and 11
    // the third.
    return counted(texts.length, "текстовый канал", "текстовых канала", "текстовых каналов");
  };
}

function SaveLine({ status }: { status: SaveStatus }) {
  // The output element is a live region and stays in the page while idle, only empty, so that a
  // later text can be announced.
  return (
    <output className={`server-save-line is-${status}`}>
      {status === "saving" && "Сохранение..."}
      {status === "saved" && (
        <>
          <Check aria-hidden size={16} strokeWidth={2} /> Сохранено
        </>
      )}
      {status === "error" && (
        <>
          <CircleAlert aria-hidden size={16} strokeWidth={2} /> Ошибка сохранения
        </>
      )}
    </output>
  );
}

function CategoryCreation() {
  const { categories: list, steps } = useServerSettings();
  const { isCreating, newName, create } = useStore(list);
  // The key must be the one under which the store's create runs its step, or the form would not
  // show as busy.
  const isBusy = useStore(steps, ({ running }) => running.has("new category"));
  const canCreate = useRights((rights) => rights.canCreateChannels);
  if (!isCreating) {
    return (
      <button
        type="button"
        className="row server-category-creation"
        disabled={!canCreate}
        onClick={() => list.setState({ isCreating: true })}
      >
        <FolderPlus aria-hidden size={18} strokeWidth={1.75} />
        <span className="row-text">
          <span className="row-title">Создать категорию</span>
          <span className="caption">Новая группа каналов</span>
        </span>
      </button>
    );
  }
  // The form stays open during the request, and create closes it on success. Cancelling clears the
  // typed name too, so the next opening starts empty.
  return (
    <CategoryNameForm
      name={newName}
      busy={isBusy}
      disabled={!canCreate}
      confirm="Создать"
      onName={(name) => list.setState({ newName: name })}
      onConfirm={create}
      onCancel={() => list.setState({ isCreating: false, newName: "" })}
    />
  );
}
