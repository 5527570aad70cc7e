import { memo, useId } from "react";
import type { ReactNode } from "react";
import { Search } from "lucide-react";
import type { Sticker } from "../../core/records";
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
}

const TABS: readonly [PickerTab, string][] = [
  ["emoji", "Эмодзи"],
  ["stickers", "Стикеры"],
];

/**
 * Emojis and stickers beside a chat. Its place is the last one in an element with the class
 * "with-picker-panel": closed it takes no room there, on a phone it opens below the composer.
 */
export const StickerEmojiPickerPanel = memo(function StickerEmojiPickerPanel(
  props: PickerPanelProps,
) {
  const { open, activeTab, onOpenTab, searchValue, onSearchChange } = props;
  const searchHint = activeTab === "emoji" ? "Поиск эмодзи" : "Поиск стикеров или паков";
  return (
    <aside className={`picker-panel ${open ? "is-open" : ""}`} aria-hidden={!open} inert={!open}>
      <div className="tabs" role="tablist">
        {TABS.map(([tab, label]) => (
          <button
            key={tab}
            type="button"
            role="tab"
            className="tab"
            aria-selected={tab === activeTab}
            onClick={() => onOpenTab(tab)}
          >
            {label}
          </button>
        ))}
      </div>
      <label className="picker-search">
        <Search aria-hidden size={18} strokeWidth={1.75} />
        <input
          type="search"
          placeholder={searchHint}
          aria-label={searchHint}
          value={searchValue}
          onChange={({ target }) => onSearchChange(target.value)}
        />
      </label>
      <div className="picker-content">
        {activeTab === "emoji" && <EmojiTab {...props} />}
        {activeTab === "stickers" && <StickersTab {...props} />}
      </div>
    </aside>
  );
});

function EmojiTab({ emojiList, recentEmojis, searchValue, onAddEmoji }: PickerPanelProps) {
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

function StickersTab({
  stickers,
  stickerLoading,
  recentStickers,
  stickerGroups,
  searchValue,
  onSelectSticker,
}: PickerPanelProps) {
  const recents = searchValue.trim() === "" ? recentStickers : [];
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
