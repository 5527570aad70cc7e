/*
 * Draws one category as a row with its note, move buttons and a menu, or as a name form while it
 * is being renamed. Which of the two appears depends on the store's editingId, so at most one
 * category is in renaming at a time. Presses go to the store's methods, and the card keeps only
 * its menu to itself.
 */
import { EllipsisVertical, Pencil, Trash2 } from "lucide-react";
import { useStore } from "zustand";
import type { ChannelCategory } from "../../core/records";
import { IconButton } from "../../ui/IconButton";
import { leaveFocusAround } from "../../ui/leaveFocusAround";
import { FloatingMenu } from "../../ui/menu/FloatingMenu";
import { useMenu } from "../../ui/menu/useMenu";
import { MoveButtons } from "../MoveButtons";
import { useServerSettings } from "../serverSettings";
import { CategoryNameForm } from "./CategoryNameForm";

interface Props {
  category: ChannelCategory;
  /**
   * Shown below the name and read out with it in the button's label.
   */
  note: string;
  /**
   * Also true for the first row when no listed category is selected.
   */
  isActive: boolean;
  canManage: boolean;
}

export function CategoryCard({ category, note, isActive, canManage }: Props) {
  const { categories: list, steps } = useServerSettings();
  const { editingId, editingName, move, startRenaming, rename, remove } = useStore(list);
  // Renaming and deletion run under this same key, so either makes the row busy. A change of order
  // runs elsewhere and does not.
  const isBusy = useStore(steps, ({ running }) => running.has(`category ${category.id}`));
  const menu = useMenu();
  // While nothing is typed, editingName is null and the field follows the category's current name,
  // even if a colleague changes it. An emptied field is "" and not null, so it stays empty.
  // Cancelling only clears editingId, as startRenaming resets the typed name.
  if (editingId === category.id) {
    return (
      <li ref={leaveFocusAround} tabIndex={-1}>
        <CategoryNameForm
          name={editingName ?? category.name}
          busy={isBusy}
          disabled={!canManage}
          confirm="Сохранить"
          onName={(name) => list.setState({ editingName: name })}
          onConfirm={rename}
          onCancel={() => list.setState({ editingId: null })}
        />
      </li>
    );
  }
  // Both move buttons are offered on every row, the first and last included: move itself ignores a
  // step past either end. The tabIndex of -1 lets script focus the row without adding a stop for
  // the Tab key.
  return (
    <li ref={leaveFocusAround} className="server-row" tabIndex={-1} aria-busy={isBusy}>
      <button
        type="button"
        className={`row ${isActive ? "is-active" : ""}`}
        aria-pressed={isActive}
        aria-label={`${category.name}. ${note}`}
        onClick={() => list.setState({ selectedId: category.id })}
      >
        <span className="row-text">
          <span className="row-title">{category.name}</span>
          <span className="caption">{note}</span>
        </span>
      </button>
      <MoveButtons
        name={category.name}
        canMoveUp={canManage}
        canMoveDown={canManage}
        onMove={(direction) => void move(category, direction)}
      />
      <IconButton
        {...menu.button}
        icon={EllipsisVertical}
        label="Открыть меню"
        aria-label={`Открыть меню: ${category.name}`}
        disabled={!canManage}
        // The menu gives the keyboard back to it.
        aria-disabled={isBusy || undefined}
        onClick={(event) => isBusy || menu.button.onClick(event)}
      />
      {menu.at && (
        <FloatingMenu
          at={menu.at}
          label={category.name}
          entries={[
            { label: "Переименовать", icon: Pencil, onPress: () => startRenaming(category) },
            {
              label: "Удалить",
              icon: Trash2,
              isDanger: true,
              // Deletes without asking again, so nothing stands between this entry and the request
              // but the check of rights.
              onPress: () => void remove(category),
            },
          ]}
          onClose={menu.close}
        />
      )}
    </li>
  );
}
