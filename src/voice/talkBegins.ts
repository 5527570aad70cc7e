import { windowEvent } from "../core/windowEvent";

/**
 * By the press that leads into a voice room or a call, before the page changes: whatever else listens to the
 * microphone ends then.
 */
export const [tellTalkBegins, onTalkBegins] = windowEvent("voice:talk-begins");
