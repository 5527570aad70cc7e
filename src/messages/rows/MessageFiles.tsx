import { FileText } from "lucide-react";
import { useStore } from "zustand";
import { buildApiUrl } from "../../core/api/buildApiUrl";
import type { GuildMessage } from "../../core/records";
import { formatSize, getAttachmentName, isAudioFileName } from "../attachments";
import { AudioAttachment } from "../sound/AudioAttachment";
import { useGuildPage } from "../../guild/page/guildPageContext";
import { MessagePicture } from "./MessagePicture";
import { useMessageMenu } from "./useMessageMenu";

const IMAGE_NAME = /\.(?:png|jpe?g|gif|webp|bmp)$/i;

interface Props {
  message: GuildMessage;
}

/** The file of a message: played, shown or offered, as its name tells. */
export function MessageAttachment({ message }: Props) {
  const name = getAttachmentName(message.fileUrl);
  if (isAudioFileName(name)) return <Sound message={message} name={name} />;
  if (IMAGE_NAME.test(name)) return <Picture message={message} name={name} />;
  return (
    <a
      className="message-file"
      href={buildApiUrl(message.fileUrl)}
      target="_blank"
      rel="noopener noreferrer"
    >
      <FileText aria-hidden size={20} strokeWidth={1.75} />
      <span className="truncate">{name}</span>
      <span className="caption tabular">{formatSize(message.fileSize)}</span>
    </a>
  );
}

interface NamedProps extends Props {
  name: string;
}

function Sound({ message, name }: NamedProps) {
  const { overlays } = useGuildPage();
  const playbackRate = useStore(overlays, ({ playbackRates }) => playbackRates.get(message.id));
  return <AudioAttachment url={message.fileUrl} name={name} playbackRate={playbackRate} />;
}

function Picture({ message, name }: NamedProps) {
  const { overlays } = useGuildPage();
  const url = buildApiUrl(message.fileUrl);
  const { onContextMenu } = useMessageMenu(message, { url, name: name || `image-${message.id}` });
  return (
    <button
      type="button"
      className="message-picture"
      onClick={() => overlays.getState().openLightbox(url, name)}
      onContextMenu={onContextMenu}
    >
      <MessagePicture url={url} alt={name} />
    </button>
  );
}
