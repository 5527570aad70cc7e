import type { ReactNode } from "react";
import type { Id } from "../../core/records";
import { renderMessageContent } from "./formatMessage";
import type { MentionLookup } from "./mentions";

/** Messages scrolled out of view are soon back; older ones may be formatted anew. */
const MAX_KEPT = 600;

interface RenderedText {
  text: string;
  content: ReactNode;
}

/** Texts as they were formatted with a guild's names: another set of names starts afresh. */
const kept = new WeakMap<MentionLookup["mentionRegex"], Map<Id, RenderedText>>();

/** What a message's text looks like, worked out once while it and the guild's names stay the same. */
export function renderMessageContentCached(
  messageId: Id,
  text: string,
  mentions: MentionLookup,
): ReactNode {
  let texts = kept.get(mentions.mentionRegex);
  if (!texts) {
    texts = new Map();
    kept.set(mentions.mentionRegex, texts);
  }
  const known = texts.get(messageId);
  if (known?.text === text) return known.content;
  const content = renderMessageContent(text, mentions);
  texts.set(messageId, { text, content });
  const [oldest] = texts.keys();
  if (texts.size > MAX_KEPT && oldest !== undefined) texts.delete(oldest);
  return content;
}
