import { cleanup, render } from "@testing-library/react";
import { afterEach, expect, it, vi } from "vitest";
import { fakeService } from "../core/api/fakeService.testing";
import type { Sticker } from "../core/records";
import { ImageLightbox } from "./ImageLightbox";
import { ComposerStickerSuggestions } from "./picker/ComposerStickerSuggestions";
import { StickerPackPreviewModal } from "./picker/StickerPackPreviewModal";
import { AudioAttachment } from "./sound/AudioAttachment";
import { createPlaceSounds } from "./sound/placeSounds";

const MARKUP = `"><img src=x onerror=alert(1)><script>alert(1)</script>`;
const SCRIPT = "javascript:alert(1)";

afterEach(cleanup);

it("names, packs and addresses that others chose run nothing and bring no markup", () => {
  fakeService();
  vi.stubGlobal("fetch", () => Promise.reject(new Error("offline")));
  const sticker: Sticker = { id: 1, name: MARKUP, emoji: MARKUP, url: SCRIPT, packName: MARKUP };
  const nothing = () => {};
  render(
    <>
      <AudioAttachment sounds={createPlaceSounds()} url={SCRIPT} name={MARKUP} />
      <ComposerStickerSuggestions stickerSuggestions={[sticker]} onSelectSticker={nothing} />
      <ImageLightbox open src={SCRIPT} alt={MARKUP} onClose={nothing} />
      <StickerPackPreviewModal
        open
        pack={{ name: MARKUP, shareSlug: SCRIPT, stickers: [sticker] }}
        loading={false}
        busy={false}
        error={MARKUP}
        onClose={nothing}
        onInstall={nothing}
      />
    </>,
  );
  expect(document.body.textContent).toContain(MARKUP);
  expect(document.querySelector("script, iframe, [onerror], a[href^='javascript']")).toBeNull();
});
