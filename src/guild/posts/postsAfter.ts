import { toId } from "../../core/recordFields";
import type { ListChange } from "../../messages/chatKind";
import { messagesAfter } from "../../messages/feed/liveChanges";
import { withMoreComments } from "./commentCount";

/** The posts of a post channel after a change: of the comments they hold the number. */
export const postsAfter: ListChange = (posts, change) => {
  const { event, message } = change;
  const postId = toId(message.replyTo?.id);
  if (postId === null) return messagesAfter(posts, change);
  const added = event === "message" ? 1 : event === "message.delete" && message.deletedAt ? -1 : 0;
  return added === 0
    ? posts
    : posts.map((post) => (post.id === postId ? withMoreComments(post, added) : post));
};
