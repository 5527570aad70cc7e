import { counted } from "../../core/plural";
import type { GuildMessage, Message } from "../../core/records";

/** What a post says of its comments. */
interface Counted extends Pick<GuildMessage, "commentCount" | "commentsCount"> {
  /** More were written than anybody has counted. */
  readonly hasUncounted?: boolean;
}

/** "5 комментариев", as the card of a post says it. */
export function formatCommentCount(post: Counted): string {
  const text = counted(countOf(post), "комментарий", "комментария", "комментариев");
  return post.hasUncounted ? text.replace(" ", "+ ") : text;
}

export function withMoreComments(post: Message, added: number): Message {
  const changes: Counted = { commentCount: Math.max(0, countOf(post as Counted) + added) };
  return { ...post, ...changes };
}

/** Once they were read, a post has as many as there are; of a long talk only the newest are read. */
export function withReadComments(
  post: Message,
  read: { count: number; hasMore: boolean },
): Message {
  const known = countOf(post as Counted);
  const commentCount = read.hasMore ? Math.max(known, read.count) : read.count;
  const hasUncounted = read.hasMore && known <= read.count;
  const isNews = commentCount !== known || hasUncounted !== Boolean((post as Counted).hasUncounted);
  return isNews ? { ...post, ...({ commentCount, hasUncounted } satisfies Counted) } : post;
}

function countOf({ commentCount, commentsCount }: Counted): number {
  return commentCount ?? commentsCount ?? 0;
}
