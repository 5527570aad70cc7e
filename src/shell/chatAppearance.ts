/*
 * Reads the stored chat layout, narrows it to a known value and puts it on the body as a data
 * attribute. Nothing here writes the preference.
 */
import { storedText } from "../core/storedPreference";

export interface ChatAppearance {
  layout: string;
}

export const CHAT_LAYOUT_KEY = "uiChatLayout";
/** Raised on the window by whoever has stored another appearance. */
export const CHAT_APPEARANCE_EVENT = "ui-chat-appearance-changed";
export const DEFAULT_CHAT_LAYOUT = "left";
export const VALID_CHAT_LAYOUTS: ReadonlySet<string> = new Set(["left"]);

const storedChatLayout = storedText(CHAT_LAYOUT_KEY);

export function normalizeChatLayout(layout: string): string {
  // An unknown value such as "right" becomes "left".
  return VALID_CHAT_LAYOUTS.has(layout) ? layout : DEFAULT_CHAT_LAYOUT;
}

export function readChatLayout(): string {
  return normalizeChatLayout(storedChatLayout.read());
}

export function readChatAppearance(): ChatAppearance {
  return { layout: readChatLayout() };
}

/**
 * The default is evaluated on each call, so calling without an argument reads the store again. A
 * passed layout is any string, hence the second check.
 */
export function applyChatAppearanceToBody(appearance = readChatAppearance()): ChatAppearance {
  const layout = normalizeChatLayout(appearance.layout);
  document.body.dataset.chatLayout = layout;
  // Older versions left their choice of bubbles here.
  delete document.body.dataset.chatBubble;
  return { layout };
}
