/*
 * Turns the files that the chat kind finds in a message into elements: a player for sound, a
 * button opening the lightbox for a picture, a plain link for the rest. The sort of a file comes
 * from the kind's filesOf, and the message's own file fields are not read here. A picture ends up
 * as the same link when it has no usable address or fails to load.
 */
import { FileText } from "lucide-react";
import { useStore } from "zustand";
import { buildApiUrl } from "../../core/api/buildApiUrl";
import type { Message } from "../../core/records";
import { useMissing } from "../../ui/useMissing";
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
    return <FileLink key={file.key} file={file} />;
  });
}

interface Props {
  message: Message;
  file: ShownFile;
}

function Sound({ message, file: { url, name } }: Props) {
  const { overlays, sounds } = useChat();
  // Undefined until a rate is set for this message. The rate is kept by message id, so several
  // sounds in one message share it.
  const playbackRate = useStore(overlays, ({ playbackRates }) => playbackRates.get(message.id));
  return <AudioAttachment {...{ sounds, url, name, playbackRate }} />;
}

/** A picture that is gone, or that no browser shows, is a file like any other. */
function Picture({ message, file }: Props) {
  const { overlays } = useChat();
  const { key, name } = file;
  const url = buildApiUrl(file.url);
  const [isMissing, noteMissing] = useMissing(url);
  // The name is what the menu saves the picture under: a nameless one with key 7 becomes image-7.
  // This hook stands before the early return below because React needs the same hooks at each
  // render.
  const { onContextMenu } = useMessageMenu(message, { url, name: name || `image-${key}` });
  if (!url || isMissing) return <FileLink file={file} />;
  return (
    <button
      type="button"
      className="message-picture"
      onClick={() => overlays.getState().openLightbox(url, name)}
      onContextMenu={onContextMenu}
    >
      <MessagePicture url={url} alt={name} onError={noteMissing} />
    </button>
  );
}

function FileLink({ file: { url, name, size } }: Pick<Props, "file">) {
  return (
    <a
      className="message-file"
      href={buildApiUrl(url) || undefined}
      target="_blank"
      rel="noopener noreferrer"
    >
      <FileText aria-hidden size={20} strokeWidth={1.75} />
      <span className="truncate">{name}</span>
      <span className="caption tabular">{formatSize(size)}</span>
    </a>
  );
}
