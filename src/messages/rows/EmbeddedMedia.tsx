import type { Message } from "../../core/records";
import type { LinkedMedia } from "../links/mediaLinks";
import { useChat } from "../chatContext";
import { MessagePicture } from "./MessagePicture";
import { useMessageMenu } from "./useMessageMenu";

interface Props {
  media: LinkedMedia;
  message: Message;
}

/** A picture or a short video of the web, shown in place of the link to it. */
export function EmbeddedMedia({ media: { url, type }, message }: Props) {
  const { feed, overlays } = useChat();
  const name = `gif-${message.id}.${type === "video" ? "mp4" : "gif"}`;
  const { onContextMenu } = useMessageMenu(message, { url, name });
  const { handleMediaLoad } = feed.getState();
  if (type === "video") {
    return (
      <video
        className="message-picture"
        src={url}
        autoPlay
        loop
        muted
        playsInline
        onLoadedMetadata={handleMediaLoad}
        onContextMenu={onContextMenu}
      />
    );
  }
  return (
    <button
      type="button"
      className="message-picture"
      onClick={() => overlays.getState().openLightbox(url, "GIF")}
      onContextMenu={onContextMenu}
    >
      <MessagePicture url={url} alt="GIF" />
    </button>
  );
}
