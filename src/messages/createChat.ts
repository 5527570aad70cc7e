import type { StoreApi } from "zustand";
import { buildApiUrl } from "../core/api/buildApiUrl";
import type { Gateway } from "../core/gateway/listenTo";
import { appActivity } from "../core/notices/appActivity";
import type { AppActivity } from "../core/notices/appActivity";
import type { AuthUser, Id } from "../core/records";
import type { ChatKind } from "./chatKind";
import { createComposer } from "./composer/composerStore";
import type { ComposerState } from "./composer/composerStore";
import type { FeedState } from "./feed/feedState";
import { createFeed } from "./feed/feedStore";
import { placeKey } from "./outbox/destination";
import type { Outbox } from "./outbox/outboxStore";
import { createOverlays } from "./overlaysStore";
import type { OverlaysState } from "./overlaysStore";
import { pickerRecentsOf } from "./picker/pickerRecents";
import { createSendableStickers } from "./picker/sendableStickers";
import type { SendableStickersState } from "./picker/sendableStickers";
import { createStickerPackPreview } from "./picker/stickerPackPreview";
import type { StickerPackPreviewState } from "./picker/stickerPackPreview";
import { createPlaceSounds } from "./sound/placeSounds";
import type { PlaceSounds } from "./sound/placeSounds";

/** The stores behind a conversation. They live as long as its page, through every change of place. */
export interface Chat {
  readonly kind: ChatKind;
  readonly feed: StoreApi<FeedState>;
  readonly composer: StoreApi<ComposerState>;
  readonly overlays: StoreApi<OverlaysState>;
  /** What the user may send here; the owner tells where it comes from. */
  readonly stickers: StoreApi<SendableStickersState>;
  /** The pack of a sticker that somebody has sent. */
  readonly stickerPack: StoreApi<StickerPackPreviewState>;
  readonly sounds: PlaceSounds;
  /** Null closes the open place. */
  readonly open: (placeId: Id | null) => void;
}

interface Dependencies {
  kind: ChatKind;
  gateway: Gateway;
  session: { getState(): { user: AuthUser | null } };
  /** Lives as long as the sign-in: `useOutbox` gives it. */
  outbox: StoreApi<Outbox>;
  /** Whether the user is looking at the conversation. */
  activity?: AppActivity;
}

export function createChat({
  kind,
  gateway,
  session,
  outbox,
  activity = appActivity,
}: Dependencies): Chat {
  const feed = createFeed({ kind, gateway, session, activity });
  const composer = createComposer({ kind, gateway, session, feed, outbox });
  const overlays = createOverlays();
  const sounds = createPlaceSounds();
  feed.subscribe(({ placeId, messages }, before) => {
    if (messages === before.messages || placeId === null) return;
    const key = placeKey(kind, placeId);
    outbox.getState().compare({ key, room: key }, messages);
    const { filesOf } = kind.looks;
    sounds.keepOnly(() => messages.flatMap(filesOf).map(({ url }) => buildApiUrl(url)));
  });
  const stickers = createSendableStickers();
  const stickerPack = createStickerPackPreview({
    onChange: () => stickers.getState().load(),
  });
  // By now there may be others, from whatever page or device.
  composer.subscribe(({ pickerTab }, before) => {
    if (pickerTab !== null && before.pickerTab === null) void stickers.getState().load();
  });
  // The picker doesn't go on offering what the user can't send any more.
  stickers.subscribe(() => {
    const ids = stickers.getState().stickers.map(({ id }) => id);
    if (ids.length > 0) pickerRecentsOf(session.getState().user?.id).getState().pruneStickers(ids);
  });
  return {
    kind,
    feed,
    composer,
    overlays,
    stickers,
    stickerPack,
    sounds,
    open(placeId) {
      // With its place nobody could stop it any more.
      if (placeId !== feed.getState().placeId) sounds.keepOnly(() => []);
      feed.getState().open(placeId);
      composer.getState().open(placeId);
      // A step back leads to another place, and what was opened here would lie over it.
      overlays.getState().placeChanged();
      stickerPack.getState().close();
    },
  };
}
