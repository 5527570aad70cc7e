/*
 * Draws the message menu, the enlarged picture and the sticker pack preview of the open chat, each
 * from a store found through `useChat`.
 */
import { useStore } from "zustand";
import { MessageMenu } from "./rows/MessageMenu";
import { ImageLightbox } from "./ImageLightbox";
import { StickerPackPreviewModal } from "./picker/StickerPackPreviewModal";
import { useChat } from "./chatContext";

/** What opens over a conversation. */
export function ChatOverlays() {
  return (
    <>
      <MessageMenu />
      <Lightbox />
      <StickerPack />
    </>
  );
}

/**
 * Mounted only while there is a picture, whose fields become the props.
 */
function Lightbox() {
  const { overlays } = useChat();
  const picture = useStore(overlays, ({ lightbox }) => lightbox);
  return picture && <ImageLightbox open {...picture} onClose={overlays.getState().closeLightbox} />;
}

/**
 * Stays mounted with no pack too, and is closed through `open`.
 */
function StickerPack() {
  const { stickerPack } = useChat();
  const shown = useStore(stickerPack);
  return (
    <StickerPackPreviewModal
      {...shown}
      open={shown.pack !== null}
      onClose={() => shown.close()}
      onInstall={() => void shown.install()}
    />
  );
}
