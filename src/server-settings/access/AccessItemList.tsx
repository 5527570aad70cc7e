/*
 * Shows one list of channels and categories in two shapes: a single field where the layout is
 * narrow, a column of buttons elsewhere. Both read the chosen key from the access editor and hand
 * the whole item back to its select, so a change of width keeps the choice.
 */
import { FolderTree } from "lucide-react";
import { useStore } from "zustand";
import { ChoiceField } from "../../ui/forms/ChoiceField";
import { useMediaQuery } from "../../ui/useMediaQuery";
import { ChoiceList } from "../ChoiceList";
import { useServerSettings } from "../serverSettings";
import type { AccessItem } from "./accessItem";

/** Where lists beside the permissions would leave them no room. */
export const NARROW_LAYOUT = "(max-width: 1100px)";

/** The channels under their categories, to choose one from. */
export function AccessItemList({ items }: { items: readonly AccessItem[] }) {
  const { itemKey, select } = useStore(useServerSettings().access);
  const isNarrow = useMediaQuery(NARROW_LAYOUT);
  if (isNarrow) {
    // The key can outlive its item, for example when the chosen channel is deleted. The field then
    // gets an extra option with the key "" and stands on it; once an item of the list is chosen,
    // that option is gone.
    const isOpen = items.some(({ key }) => key === itemKey);
    return (
      <ChoiceField
        label="Канал или категория"
        options={[
          ...(isOpen ? [] : [{ key: "", label: "Выберите канал или категорию" }]),
          ...items.map(({ key, type, name }) => ({
            key,
            label: type === "category" ? name : `\u00a0\u00a0${name}`,
          })),
        ]}
        value={isOpen ? itemKey! : ""}
        onChoose={(chosen) => select(items.find(({ key }) => key === chosen)!)}
      />
    );
  }
  // The buttons compare keys, not items, because the items are built anew whenever the channels or
  // categories change.
  return (
    <ChoiceList className="server-access-items" chosen={itemKey}>
      {items.map((item) => (
        <li key={item.key}>
          <button
            type="button"
            className={`row is-${item.type} ${item.key === itemKey ? "is-active" : ""}`}
            aria-pressed={item.key === itemKey}
            onClick={() => select(item)}
          >
            {item.type === "category" && <FolderTree aria-hidden strokeWidth={1.75} />}
            <span className="row-text">
              <span className="row-title">{item.name}</span>
              <span className="caption">{item.note}</span>
            </span>
            <span className="caption">{typeLabelOf(item)}</span>
          </button>
        </li>
      ))}
    </ChoiceList>
  );
}

export function typeLabelOf({ type }: AccessItem): string {
  return type === "category" ? "Категория" : "Канал";
}
