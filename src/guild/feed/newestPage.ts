import { toId } from "../../core/recordFields";
import type { CursorPage, GuildMessage, Id } from "../../core/records";
import { sortMessages } from "./messageList";

/** What a reply holds, with ids under one name and without what was deleted. */
export function presentMessages(items: readonly GuildMessage[]): GuildMessage[] {
  return items.flatMap((item) => {
    const id = messageIdOf(item);
    if (id === null || item.deletedAt) return [];
    return [item.id === id ? item : { ...item, id }];
  });
}

export function messageIdOf(message: GuildMessage): Id | null {
  return toId(message.id ?? message.messageId);
}

export interface JoinedList {
  messages: GuildMessage[];
  /** Held messages stand before the page, so that the cursor held stays the right one. */
  keepsOlder: boolean;
  /** Nothing can be missing between the messages held and the page. */
  isGapless: boolean;
}

/**
 * The newest page joined to a list that may have missed events: what the page lacks within its span
 * was deleted. Where the two don't meet, the page stands alone, and paging leads on from it.
 */
export function joinNewestPage(
  held: readonly GuildMessage[],
  page: CursorPage<GuildMessage>,
): JoinedList {
  const items = sortMessages(presentMessages(page.items));
  const ids = new Set(items.map(({ id }) => id));
  const isGapless = held.some(({ id }) => ids.has(id));
  const first = items[0];
  // Without more behind it, the page's span is the whole history.
  if (!isGapless || !first || !page.hasMore) {
    return { messages: items, keepsOlder: false, isGapless };
  }
  const others = sortMessages([...held.filter(({ id }) => !ids.has(id)), first]);
  const older = others.slice(0, others.indexOf(first));
  return { messages: [...older, ...items], keepsOlder: older.length > 0, isGapless };
}
