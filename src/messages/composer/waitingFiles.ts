import { refusalMessage } from "../../core/api/refusal";
import type { Id } from "../../core/records";
import type { PendingFile } from "../chatKind";
import type { PartDependencies, ComposerPart } from "./composerStore";

/** Files belong to the place they were chosen in, and wait there while another one is open. */
interface PlaceFiles {
  readonly pendingFiles: readonly PendingFile[];
  readonly uploading: boolean;
  readonly uploadError: string | null;
}
const NO_FILES: PlaceFiles = { pendingFiles: [], uploading: false, uploadError: null };

/** The files of the open place. */
export interface WaitingFiles extends PlaceFiles {
  /** Uploads as many as one message takes; they wait there for the next one. */
  readonly attach: (files: readonly File[]) => Promise<void>;
  /** True when a picture was taken from the clipboard: then nothing is to be pasted into the field. */
  readonly paste: (clipboard: DataTransfer | null) => boolean;
  readonly removeFile: (key: string) => void;
}

/** The files of all places. */
export interface FilesPart extends ComposerPart<WaitingFiles> {
  of: (placeId: Id) => PlaceFiles;
  set: (placeId: Id, changes: Partial<PlaceFiles>) => void;
  /** Gives null when one of them fails; the place then holds the reason. */
  upload: (placeId: Id, files: readonly File[], failure: string) => Promise<PendingFile[] | null>;
}

export function waitingFiles(shared: PartDependencies): FilesPart {
  const { max, failed, upload: uploadOne } = shared.kind.files;
  const files = new Map<Id, PlaceFiles>();
  const of = (placeId: Id): PlaceFiles => files.get(placeId) ?? NO_FILES;

  function set(placeId: Id, changes: Partial<PlaceFiles>): void {
    files.set(placeId, { ...of(placeId), ...changes });
    if (placeId === shared.openId()) shared.set(of(placeId));
  }

  async function upload(
    placeId: Id,
    list: readonly File[],
    failure: string,
  ): Promise<PendingFile[] | null> {
    set(placeId, { uploading: true, uploadError: null });
    const uploaded: PendingFile[] = [];
    let uploadError: string | null = null;
    try {
      for (const file of list) {
        const pending = await uploadOne(placeId, file);
        if (!pending) throw new Error("The service has named no file.");
        uploaded.push(pending);
      }
    } catch (error) {
      uploadError = refusalMessage(error) ?? failure;
    }
    set(placeId, { uploading: false, uploadError });
    return uploadError === null ? uploaded : null;
  }

  async function attach(list: readonly File[]): Promise<void> {
    const placeId = shared.writableId();
    if (list.length === 0 || placeId === null || of(placeId).uploading) return;
    const uploaded = await upload(placeId, list.slice(0, max), failed);
    // What is too many makes room for the latest.
    if (uploaded)
      set(placeId, { pendingFiles: [...of(placeId).pendingFiles, ...uploaded].slice(-max) });
  }

  return {
    state: {
      ...NO_FILES,
      attach,
      paste(clipboard) {
        const placeId = shared.writableId();
        const pictures = picturesIn(clipboard);
        if (pictures.length === 0 || placeId === null || of(placeId).uploading) return false;
        void attach(pictures);
        return true;
      },
      removeFile(key) {
        const placeId = shared.openId();
        if (placeId === null) return;
        const left = of(placeId).pendingFiles.filter((file) => file.key !== key);
        set(placeId, { pendingFiles: left });
      },
    },
    enter(placeId) {
      shared.set(of(placeId));
      return () => shared.set(NO_FILES);
    },
    of,
    set,
    upload,
  };
}

/** Copied pictures; copied text has none. */
function picturesIn(clipboard: DataTransfer | null): File[] {
  return [...(clipboard?.items ?? [])]
    .filter(({ kind, type }) => kind === "file" && type.startsWith("image/"))
    .map((item) => item.getAsFile())
    .filter((file) => file !== null);
}
