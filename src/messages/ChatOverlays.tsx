import { useStore } from "zustand";
import { MessageMenu } from "./rows/MessageMenu";
import { ImageLightbox } from "./ImageLightbox";
import { StickerPackPreviewModal } from "./picker/StickerPackPreviewModal";
import { useGuildPage } from "../guild/page/guildPageContext";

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
  return picture && <ImageLightbox open {...picture} onClose={overlays.getState().closeLightbox} />;
}

function StickerPack() {
  const { stickerPack } = useGuildPage();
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
