/*
 * Connects the composer's picker state to the picker panel, and puts off mounting that panel until
 * a tab is first opened. From then on it stays mounted and is merely closed.
 */
import { useMemo, useState } from "react";
import { useStore } from "zustand";
import { StickerEmojiPickerPanel } from "../picker/StickerEmojiPickerPanel";
import { pickerLists } from "../picker/stickerLists";
import { useChat } from "../chatContext";
import { keepPhoneKeyboard } from "./keepPhoneKeyboard";

/** Emojis and stickers beside the open place. They are many, and made when somebody wants them. */
export function ComposerPicker() {
  const { composer } = useChat();
  const isWanted = useStore(composer, ({ pickerTab }) => pickerTab !== null);
  // Remembers the first opening. The state is set during render, which React allows for a
  // component's own state; the check for wasWanted makes it happen once and keeps it from looping.
  const [wasWanted, setWasWanted] = useState(isWanted);
  if (isWanted && !wasWanted) setWasWanted(true);
  return isWanted || wasWanted ? <Picker /> : null;
}

function Picker() {
  const { kind, composer, stickers: sendable } = useChat();
  const tab = useStore(composer, ({ pickerTab }) => pickerTab);
  const search = useStore(composer, ({ pickerSearch }) => pickerSearch);
  const canWrite = useStore(kind.rights, (rights) => rights.canWrite);
  const stickers = useStore(sendable, (state) => state.stickers);
  const stickerLoading = useStore(sendable, ({ loading }) => loading);
  const { recentEmojis, recentStickers } = useStore(composer, (state) => state.pickerRecents);
  // The lists are worked out again when the tab, the search or one of the sticker lists changes,
  // but not when just the loading flag or the rights do.
  const lists = useMemo(
    () => pickerLists({ tab, search, stickers, recentStickers }),
    [tab, search, stickers, recentStickers],
  );
  const { openPickerTab, addEmoji, selectSticker, setPickerSearch } = composer.getState();
  return (
    <StickerEmojiPickerPanel
      {...lists}
      open={tab !== null && canWrite}
      activeTab={tab ?? "emoji"}
      onOpenTab={openPickerTab}
      onAddEmoji={addEmoji}
      recentEmojis={recentEmojis}
      stickerLoading={stickerLoading}
      onSelectSticker={selectSticker}
      searchValue={search}
      onSearchChange={setPickerSearch}
      onMouseDown={keepPhoneKeyboard}
    />
  );
}
