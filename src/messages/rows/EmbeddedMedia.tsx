import type { Message } from "../../core/records";
import type { LinkedMedia } from "../links/mediaLinks";
import { useChat } from "../chatContext";
import { MessagePicture } from "./MessagePicture";
import { useMessageMenu } from "./useMessageMenu";

interface Props {
  media: LinkedMedia;
  message: Message;
  /** There is nothing to show behind the link, or its site doesn't hand it out. */
  onMissing: () => void;
}

/** A picture or a short video of the web, shown in place of the link to it. */
export function EmbeddedMedia({ media: { url, type }, message, onMissing }: Props) {
  const { overlays } = useChat();
  const name = `gif-${message.id}.${type === "video" ? "mp4" : "gif"}`;
  const { onContextMenu } = useMessageMenu(message, { url, name });
  if (type === "video") {
    return (
      <video
        className="message-picture"
        src={url}
        autoPlay
        loop
        muted
        playsInline
        onError={onMissing}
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
      <MessagePicture url={url} alt="GIF" onError={onMissing} />
    </button>
  );
}
