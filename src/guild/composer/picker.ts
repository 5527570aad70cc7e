/*
 * Drives the emoji and sticker picker: which tab is open, what is searched, and what a choice
 * does. Emojis are appended to the text in the shared state, while stickers go out at once through
 * the composer's own send; both are then pushed to the recents.
 */
import { toId } from "../../core/recordFields";
import type { Sticker } from "../../core/records";
import { pickerRecentsOf } from "../messages/pickerRecents";
import type { ComposerDesk } from "./composerDesk";
import type { ComposerState } from "./composerState";

type Picker = Pick<
  ComposerState,
  | "pickerTab"
  | "pickerSearch"
  | "togglePicker"
  | "openPickerTab"
  | "setPickerSearch"
  | "addEmoji"
  | "selectSticker"
  | "selectSuggestedSticker"
>;
export const PICKER_CLOSED = { pickerTab: null, pickerSearch: "" } as const;

/** Emojis go into the text, stickers out into the channel. */
export function picker({ session, get, set, writableChannelId }: ComposerDesk): Picker {
  // Looked up at each call, so that the recents belong to whoever is signed in at that moment.
  const recents = () => pickerRecentsOf(session.getState().user?.id).getState();

  function sendSticker(sticker: Sticker, content?: string): void {
    const stickerId = toId(sticker.id);
    if (stickerId === null || writableChannelId() === null) return;
    // Without content, send takes the field's text along with the sticker; an empty string sends
    // the sticker without it.
    get().send({ stickerId, content });
    recents().pushSticker(sticker);
  }

  return {
    ...PICKER_CLOSED,
    togglePicker() {
      // Closing passes null through openPickerTab, so it too needs a writable channel.
      get().openPickerTab(get().pickerTab ? null : "emoji");
    },
    openPickerTab(pickerTab) {
      if (writableChannelId() !== null) set({ pickerTab, pickerSearch: "" });
    },
    setPickerSearch: (pickerSearch) => set({ pickerSearch }),
    addEmoji(emoji) {
      if (!emoji) return;
      set({ text: get().text + emoji });
      recents().pushEmoji(emoji);
    },
    selectSticker(sticker) {
      sendSticker(sticker);
      set(PICKER_CLOSED);
    },
    // The text is the emoji for which the sticker was suggested.
    selectSuggestedSticker: (sticker) => sendSticker(sticker, ""),
  };
}
