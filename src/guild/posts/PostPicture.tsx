/*
 * Draws the picture of a post as a button, or nothing without a fileUrl. The card hands
 * MessagePicture the url as stored, while the lightbox gets the address that buildApiUrl makes of
 * it.
 */
import { buildApiUrl } from "../../core/api/buildApiUrl";
import type { GuildMessage } from "../../core/records";
import { useChat } from "../../messages/chatContext";
import { MessagePicture } from "../../messages/rows/MessagePicture";

/** The picture of a post; a press shows it whole. */
export function PostPicture({ post }: { post: GuildMessage }) {
  const { overlays } = useChat();
  if (!post.fileUrl) return null;
  // An empty title falls back too.
  const alt = post.title || "post";
  return (
    <button
      type="button"
      className="post-picture"
      onClick={() => overlays.getState().openLightbox(buildApiUrl(post.fileUrl), alt)}
    >
      <MessagePicture url={post.fileUrl} alt={alt} />
    </button>
  );
}
