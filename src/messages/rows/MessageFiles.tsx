import { FileText } from "lucide-react";
import { useStore } from "zustand";
import { buildApiUrl } from "../../core/api/buildApiUrl";
import type { Message } from "../../core/records";
import { formatSize } from "../attachments";
import { useChat } from "../chatContext";
import type { ShownFile } from "../chatKind";
import { AudioAttachment } from "../sound/AudioAttachment";
import { MessagePicture } from "./MessagePicture";
import { useMessageMenu } from "./useMessageMenu";

/** The files of a message: played, shown or offered. */
export function MessageFiles({ message }: { message: Message }) {
  const { kind } = useChat();
  return kind.looks.filesOf(message).map((file) => {
    if (file.kind === "audio") return <Sound key={file.key} message={message} file={file} />;
    if (file.kind === "image") return <Picture key={file.key} message={message} file={file} />;
    return (
      <a
        key={file.key}
        className="message-file"
        href={buildApiUrl(file.url)}
        target="_blank"
        rel="noopener noreferrer"
      >
        <FileText aria-hidden size={20} strokeWidth={1.75} />
        <span className="truncate">{file.name}</span>
        <span className="caption tabular">{formatSize(file.size)}</span>
      </a>
    );
  });
}

interface Props {
  message: Message;
  file: ShownFile;
}

function Sound({ message, file: { url, name } }: Props) {
  const { overlays, sounds } = useChat();
  const playbackRate = useStore(overlays, ({ playbackRates }) => playbackRates.get(message.id));
  return <AudioAttachment {...{ sounds, url, name, playbackRate }} />;
}

function Picture({ message, file }: Props) {
  const { overlays } = useChat();
  const { key, name } = file;
  const url = buildApiUrl(file.url);
  const { onContextMenu } = useMessageMenu(message, { url, name: name || `image-${key}` });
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
