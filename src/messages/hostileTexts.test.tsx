/*
 * Renders a message, sticker suggestions, a lightbox and a sticker pack with the same two hostile
 * strings in their names, texts and addresses, then inspects the whole document. The faked service
 * answers for the one real link in the message, so its preview card is put to the same test. The
 * checks come after the pending requests have settled, since the card appears only then.
 */
import { cleanup, render } from "@testing-library/react";
import axios from "axios";
import { afterEach, expect, it, vi } from "vitest";
import { createStore } from "zustand";
import { settled } from "../core/aClock.testing";
import { fakeService } from "../core/api/fakeService.testing";
import { aGateway } from "../core/gateway/aGateway.testing";
import type { AuthUser, Message, Sticker } from "../core/records";
import { aChatKind } from "./aChatKind.testing";
import { aMessage } from "./aMessage.testing";
import { ChatContext } from "./chatContext";
import { createChat } from "./createChat";
import { ImageLightbox } from "./ImageLightbox";
import { WrittenText } from "./links/WrittenText";
import { createOutbox } from "./outbox/outboxStore";
import { ComposerStickerSuggestions } from "./picker/ComposerStickerSuggestions";
import { StickerPackPreviewModal } from "./picker/StickerPackPreviewModal";
import { MessageItem } from "./rows/MessageItem";

/**
 * Closes a quoted attribute and its tag first, so it would break out of an attribute as well as
 * out of text.
 */
const MARKUP = `"><img src=x onerror=alert(1)><script>alert(1)</script>`;
const SCRIPT = "javascript:alert(1)";

afterEach(cleanup);

it("what others wrote, named and linked runs nothing and brings no markup", async () => {
  const site = "https://site.example/";
  // Built by axios itself, so that the encoded address equals the one the preview is asked for
  // under.
  const asked = axios.getUri({ url: "/messages/link-preview", params: { url: site } });
  const preview = { url: SCRIPT, sourceUrl: site, title: MARKUP, image: SCRIPT };
  fakeService({ [`GET ${asked}`]: preview });
  vi.stubGlobal("fetch", () => Promise.reject(new Error("offline")));
  const { gateway } = aGateway();
  const plain = aChatKind(gateway);
  const kind = {
    ...plain,
    looks: {
      ...plain.looks,
      // Puts the link cutting of `WrittenText` into the message in place of the plain look.
      Text: ({ message }: { message: Message }) => <WrittenText text={message.content} />,
      filesOf: () => [{ key: "1", kind: "file" as const, url: SCRIPT, name: MARKUP }],
    },
  };
  const session = createStore(() => ({ user: { id: 1 } as AuthUser }));
  const chat = createChat({ kind, gateway, session, outbox: createOutbox({ gateway, userId: 1 }) });
  const author = { id: 7, username: MARKUP, avatar: SCRIPT };
  const message = aMessage({
    author,
    content: `${site} ${SCRIPT} ${MARKUP}`,
    replyTo: aMessage({ id: 2, author, content: MARKUP }),
    reactions: [{ emoji: MARKUP, count: 1, me: false }],
  });
  const sticker: Sticker = { id: 1, name: MARKUP, emoji: MARKUP, url: SCRIPT, packName: MARKUP };
  const nothing = () => {};
  render(
    <ChatContext value={chat}>
      <MessageItem message={message} isFirst />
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
    </ChatContext>,
  );
  await settled();
  const links = [...document.querySelectorAll("a")].map(({ className, protocol }) => [
    className,
    protocol,
  ]);
  expect(links).toEqual([
    ["message-link", "https:"],
    ["link-preview", "https:"],
    // Nowhere.
    ["message-file", ":"],
  ]);
  // Shows that the strings did reach the page as text; an empty page would pass the next check
  // too.
  expect(document.body.textContent).toContain(MARKUP);
  // Handlers given to React leave no `onerror` attribute, so one found here could only come from
  // parsed markup.
  expect(document.querySelector("script, iframe, [onerror]")).toBeNull();
});
