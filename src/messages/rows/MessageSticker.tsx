import type { Message } from "../../core/records";
import { BlobImage } from "../../ui/BlobImage";
import { useChat } from "../chatContext";

interface Props {
  sticker: NonNullable<Message["sticker"]>;
}

/** A sticker in a message leads to its pack, where it has one that others can have too. */
export function MessageSticker({ sticker: { id, name, packSlug } }: Props) {
  const { stickerPack } = useChat();
  const picture = <BlobImage url={`/stickers/${id}/file`} alt={name ?? ""} />;
  return packSlug ? (
    <button
      type="button"
      className="message-sticker"
      onClick={() => void stickerPack.getState().open(packSlug)}
    >
      {picture}
    </button>
  ) : (
    <div className="message-sticker">{picture}</div>
  );
}
