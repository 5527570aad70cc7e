/*
 * Lays out the picker: tabs, one search field, and below them the content of the active tab. It
 * keeps no state of its own: the tab, the search text and the lists come from the parent, and
 * every press or keystroke goes back to it through a callback. The lists are shown as they come,
 * so the filtering has to be done before they get here.
 */
import { memo, useId } from "react";
import type { MouseEventHandler, ReactNode } from "react";
import type { Sticker } from "../../core/records";
import { Tabs } from "../../ui/Tabs";
import { SearchField } from "../../ui/SearchField";
import { EmojiGrid } from "./EmojiGrid";
import { StickerButton } from "./StickerButton";
import type { PickerLists, PickerTab } from "./stickerLists";
import "./StickerEmojiPickerPanel.css";

interface PickerPanelProps extends PickerLists {
  open: boolean;
  activeTab: PickerTab;
  onOpenTab: (tab: PickerTab) => void;
  onAddEmoji: (emoji: string) => void;
  recentEmojis: readonly string[];
  stickerLoading: boolean;
  onSelectSticker: (sticker: Sticker) => void;
  searchValue: string;
  onSearchChange: (search: string) => void;
  onMouseDown?: MouseEventHandler;
}

/**
 * Outside the component, so each render passes the same array to the tabs.
 */
const TABS: readonly { key: PickerTab; label: string }[] = [
  { key: "emoji", label: "Эмодзи" },
  { key: "stickers", label: "Стикеры" },
];

/**
 * Emojis and stickers beside a chat. Its place is the last one in an element with the class
 * "with-picker-panel": closed it takes no room there, on a phone it opens below the composer.
 */
export const StickerEmojiPickerPanel = memo(function StickerEmojiPickerPanel(
  props: PickerPanelProps,
) {
  // Ties the tabs to the element that they switch, for assistive technology.
  const panelId = useId();
  const { open, activeTab, onOpenTab, searchValue, onSearchChange } = props;
  // Both tabs share one search text; only the hint changes with the tab.
  const searchHint = activeTab === "emoji" ? "Поиск эмодзи" : "Поиск стикеров или паков";
  // A closed panel stays mounted. `inert` then keeps focus and clicks away from its controls,
  // which would otherwise still be reached with the Tab key.
  return (
    // Not a control itself: it only looks after those inside.
    // oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions
    <aside
      className={`picker-panel ${open ? "is-open" : ""}`}
      aria-hidden={!open}
      inert={!open}
      onMouseDown={props.onMouseDown}
    >
      <Tabs
        label="Что вставить"
        tabs={TABS}
        active={activeTab}
        onChoose={onOpenTab}
        panelId={panelId}
      />
      <SearchField label={searchHint} value={searchValue} onSearch={onSearchChange} />
      <div id={panelId} className="picker-content" role="tabpanel">
        {activeTab === "emoji" && <EmojiTab {...props} />}
        {activeTab === "stickers" && <StickersTab {...props} />}
      </div>
    </aside>
  );
});

function EmojiTab({ emojiList, recentEmojis, searchValue, onAddEmoji }: PickerPanelProps) {
  // Spaces alone are no search: the recent emojis stay and the title doesn't change.
  const isSearching = searchValue.trim() !== "";
  const title = isSearching ? "Результаты" : "Все эмодзи";
  return (
    <>
      {recentEmojis.length > 0 && !isSearching && (
        <Section title="Недавние">
          <EmojiGrid emojis={recentEmojis} label="Недавние" onPick={onAddEmoji} />
        </Section>
      )}
      <Section title={title}>
        <EmojiGrid emojis={emojiList} label={title} onPick={onAddEmoji} />
        {emojiList.length === 0 && <p className="list-state">Ничего не найдено.</p>}
      </Section>
    </>
  );
}

/**
 * The two notes exclude each other: an empty list counts as "not found" only once loading has
 * ended. Groups that are there already stay visible during loading.
 */
function StickersTab({
  stickers,
  stickerLoading,
  recentStickers,
  stickerGroups,
  searchValue,
  onSelectSticker,
}: PickerPanelProps) {
  // Recent stickers would stand among the results without matching them, so a search hides them.
  const recents = searchValue.trim() === "" ? recentStickers : [];
  // Recent ones become an ordinary group in front, as a pair of title and stickers like the packs.
  // With two packs A and B the keys are "0 Недавние", "1 A" and "2 B"; the index keeps them apart
  // even if titles are equal.
  const groups = [
    ...(recents.length > 0 ? [["Недавние", recents] as const] : []),
    ...stickerGroups,
  ];
  return (
    <>
      {stickerLoading && <p className="list-state">Загружаем стикеры...</p>}
      {stickers.length === 0 && !stickerLoading && (
        <p className="list-state">Стикеры не найдены.</p>
      )}
      {groups.map(([title, group], index) => (
        // A pack may be called like the group of recent ones.
        <Section key={`${index} ${title}`} title={title}>
          <div className="picker-stickers">
            {group.map((sticker) => (
              <StickerButton key={sticker.id} sticker={sticker} onSelect={onSelectSticker} />
            ))}
          </div>
        </Section>
      ))}
    </>
  );
}

function Section({ title, children }: { title: string; children: ReactNode }) {
  // Several sections stand on the page at once, and each needs its own id for its heading to name
  // it.
  const titleId = useId();
  return (
    <section aria-labelledby={titleId}>
      <h3 id={titleId} className="group-title truncate">
        {title}
      </h3>
      {children}
    </section>
  );
}
