/*
 * Puts the message menu, the enlarged picture and the sticker pack preview next to each other over
 * the page. The picture and the preview are driven by stores from the page's context, so whoever
 * opens them needs no link to these components.
 */
import { useStore } from "zustand";
import { MessageMenu } from "./channel/MessageMenu";
import { ImageLightbox } from "./messages/ImageLightbox";
import { StickerPackPreviewModal } from "./messages/picker/StickerPackPreviewModal";
import { useGuildPage } from "./page/guildPageContext";

/** What opens over the guild's page. */
export function GuildOverlays() {
  return (
    <>
      <MessageMenu />
      <Lightbox />
      <StickerPack />
    </>
  );
}

function Lightbox() {
  const { overlays } = useGuildPage();
  const picture = useStore(overlays, ({ lightbox }) => lightbox);
  // Unmounted while there is no picture, so each opening after a close starts afresh.
  return picture && <ImageLightbox open {...picture} onClose={overlays.getState().closeLightbox} />;
}

function StickerPack() {
  const { stickerPack } = useGuildPage();
  const shown = useStore(stickerPack);
  // Unlike the lightbox this stays mounted; a null pack only turns open off.
  return (
    <StickerPackPreviewModal
      {...shown}
      open={shown.pack !== null}
      onClose={() => shown.close()}
      onInstall={() => void shown.install()}
    />
  );
}
