const TALK_BEGINS_EVENT = "voice:talk-begins";

/**
 * By the press that leads into a voice room or a call, before the page changes: whatever else listens to the
 * microphone ends then.
 */
export function tellTalkBegins(): void {
  window.dispatchEvent(new Event(TALK_BEGINS_EVENT));
}

export function onTalkBegins(listener: () => void): () => void {
  window.addEventListener(TALK_BEGINS_EVENT, listener);
  return () => window.removeEventListener(TALK_BEGINS_EVENT, listener);
}
