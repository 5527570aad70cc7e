import { storedPreference } from "../core/storedPreference";
import { windowEvent } from "../core/windowEvent";

/** By whoever has stored another appearance. */
export const [, onChatAppearanceChanged] = windowEvent("ui-chat-appearance-changed");

const VALID_CHAT_LAYOUTS = ["left"] as const;

const chatLayout = storedPreference({
  key: "uiChatLayout",
  parse: (stored) => VALID_CHAT_LAYOUTS.find((layout) => layout === stored) ?? "left",
});

export function applyChatAppearanceToBody(): void {
  document.body.dataset.chatLayout = chatLayout.read();
  // Older versions left their choice of bubbles here.
  delete document.body.dataset.chatBubble;
}
