import { uploadChannelAttachment } from "../../core/api/channelMessages";
import type { ChannelAttachment } from "../../core/api/channelMessages";
import { refusalMessage } from "../../core/api/refusal";
import type { Id } from "../../core/records";
import type { PartDependencies, ComposerPart } from "./composerStore";

/** A file belongs to the channel it was chosen in, and waits there while another one is open. */
interface ChannelFile {
  readonly pendingAttachment: ChannelAttachment | null;
  readonly uploading: boolean;
  readonly uploadError: string | null;
}
const NO_FILE: ChannelFile = { pendingAttachment: null, uploading: false, uploadError: null };

/** The file of the open channel. */
export interface ChannelFiles extends ChannelFile {
  /** Uploads the first one; it waits there for the next message. */
  readonly attach: (files: readonly File[]) => Promise<void>;
  /** True when a picture was taken from the clipboard: then nothing is to be pasted into the field. */
  readonly paste: (clipboard: DataTransfer | null) => boolean;
  readonly clearPendingAttachment: () => void;
}

/** The files of all channels. */
export interface FilesPart extends ComposerPart<ChannelFiles> {
  of: (channelId: Id) => ChannelFile;
  set: (channelId: Id, changes: Partial<ChannelFile>) => void;
  /** Gives null when it fails; the channel then holds the reason. */
  upload: (channelId: Id, file: File, failure: string) => Promise<ChannelAttachment | null>;
}

export function channelFiles(shared: PartDependencies): FilesPart {
  const files = new Map<Id, ChannelFile>();
  const of = (channelId: Id): ChannelFile => files.get(channelId) ?? NO_FILE;

  function set(channelId: Id, changes: Partial<ChannelFile>): void {
    files.set(channelId, { ...of(channelId), ...changes });
    if (channelId === shared.openChannelId()) shared.set(of(channelId));
  }

  async function upload(
    channelId: Id,
    file: File,
    failure: string,
  ): Promise<ChannelAttachment | null> {
    set(channelId, { uploading: true, uploadError: null });
    let uploadError: string | null = failure;
    let attachment: ChannelAttachment | null = null;
    try {
      const reply = await uploadChannelAttachment(channelId, file);
      if (reply?.fileUrl) {
        attachment = reply;
        uploadError = null;
      }
    } catch (error) {
      uploadError = refusalMessage(error) ?? failure;
    }
    set(channelId, { uploading: false, uploadError });
    return attachment;
  }

  async function attach(list: readonly File[]): Promise<void> {
    const channelId = shared.writableChannelId();
    const file = list[0];
    if (!file || channelId === null || of(channelId).uploading) return;
    const pendingAttachment = await upload(channelId, file, "Не удалось загрузить файл.");
    if (pendingAttachment) set(channelId, { pendingAttachment });
  }

  return {
    state: {
      ...NO_FILE,
      attach,
      paste(clipboard) {
        const channelId = shared.writableChannelId();
        const picture = pictureIn(clipboard);
        if (!picture || channelId === null || of(channelId).uploading) return false;
        void attach([picture]);
        return true;
      },
      clearPendingAttachment() {
        const channelId = shared.openChannelId();
        if (channelId !== null) set(channelId, { pendingAttachment: null });
      },
    },
    enter(channelId) {
      shared.set(of(channelId));
      return () => shared.set(NO_FILE);
    },
    of,
    set,
    upload,
  };
}

/** A copied picture; copied text has none. */
function pictureIn(clipboard: DataTransfer | null): File | null {
  const pictures = [...(clipboard?.items ?? [])]
    .filter(({ kind, type }) => kind === "file" && type.startsWith("image/"))
    .map((item) => item.getAsFile());
  return pictures.find((file) => file !== null) ?? null;
}
