import { toId } from "../../core/recordFields";
import type { Sticker } from "../../core/records";
import { pickerRecentsOf } from "../picker/pickerRecents";
import type { PickerRecentsState } from "../picker/pickerRecents";
import type { PickerTab } from "../picker/stickerLists";
import type { ComposerPart, PartDependencies } from "./composerPart";
import type { NextMessage } from "./nextMessage";

/** Emojis go into the text, stickers out into the place. */
export interface Picker {
  /** Null while the picker is closed. */
  readonly pickerTab: PickerTab | null;
  readonly pickerSearch: string;
  /** As they were when the picker opened: what is picked must not lead its neighbours under the pointer. */
  readonly pickerRecents: Pick<PickerRecentsState, "recentEmojis" | "recentStickers">;
  /** How often something was picked. After each time one writes on. */
  readonly picks: number;
  readonly togglePicker: () => void;
  readonly openPickerTab: (tab: PickerTab | null) => void;
  readonly setPickerSearch: (search: string) => void;
  readonly addEmoji: (emoji: string) => void;
  readonly selectSticker: (sticker: Sticker) => void;
  readonly selectSuggestedSticker: (sticker: Sticker) => void;
}

const CLOSED = { pickerTab: null, pickerSearch: "" } as const;

export function picker({
  kind,
  session,
  get,
  set,
  writableId,
}: PartDependencies<Picker & NextMessage>): ComposerPart<Picker> {
  const recents = () => pickerRecentsOf(session.getState().user?.id).getState();

  function sendSticker(sticker: Sticker, content?: string): void {
    const stickerId = toId(sticker.id);
    if (stickerId === null || writableId() === null) return;
    get().send({ stickerId, content });
    recents().pushSticker(sticker);
  }

  return {
    state: {
      ...CLOSED,
      pickerRecents: { recentEmojis: [], recentStickers: [] },
      picks: 0,
      togglePicker() {
        get().openPickerTab(get().pickerTab ? null : "emoji");
      },
      openPickerTab(pickerTab) {
        if (writableId() === null) return;
        if (get().pickerTab === null) set({ pickerRecents: recents() });
        set({ pickerTab, pickerSearch: "" });
      },
      setPickerSearch: (pickerSearch) => set({ pickerSearch }),
      addEmoji(emoji) {
        if (!emoji) return;
        get().addToText(emoji);
        recents().pushEmoji(emoji);
        set({ picks: get().picks + 1 });
      },
      selectSticker(sticker) {
        sendSticker(sticker);
        set({ ...CLOSED, picks: get().picks + 1 });
      },
      // The text is the emoji for which the sticker was suggested.
      selectSuggestedSticker: (sticker) => sendSticker(sticker, ""),
    },
    enter() {
      const endFollowing = kind.rights.subscribe(() => {
        if (get().pickerTab && writableId() === null) set(CLOSED);
      });
      return () => {
        endFollowing();
        set(CLOSED);
      };
    },
  };
}
