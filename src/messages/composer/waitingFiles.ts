import { isRefused, refusalStatus } from "../../core/api/refusal";
import { listenTo } from "../../core/gateway/listenTo";
import type { Gateway } from "../../core/gateway/listenTo";
import { shownName } from "../../core/people/shownName";
import type { Id } from "../../core/records";
import type { PendingFile } from "../chatKind";
import { uploadForDraft } from "../outbox/draftUpload";
import type { PartDependencies } from "./composerPart";

const RETRY_MS = 3000;
/** Until then a connection may look whole although the line is dead. */
const NOTICED_AFTER_MS = 60_000;

/** The files of the open place. */
export interface WaitingFiles {
  /** Uploads as many as one message takes; they wait there for the next one. */
  readonly attach: (files: readonly File[]) => Promise<void>;
  /** True when a picture was taken from the clipboard: then nothing is to be pasted into the field. */
  readonly paste: (clipboard: DataTransfer | null) => boolean;
  readonly removeFile: (key: string) => void;
}

export interface FileUploads {
  state: WaitingFiles;
  /** Gives null when one of them fails; the place then holds the reason. */
  upload: (placeId: Id, files: readonly File[], failure: string) => Promise<PendingFile[] | null>;
}

export function waitingFiles({
  kind,
  gateway,
  session,
  clock,
  openId,
  writableId,
  draftOf,
  write,
}: PartDependencies<WaitingFiles>): FileUploads {
  const { max, failed } = kind.files;
  const userId = (): Id | undefined => session.getState().user?.id;

  /** What was recorded can't be chosen again: it waits for the line, like any message. */
  async function uploadOne(
    placeId: Id,
    file: File,
    signal: AbortSignal,
  ): Promise<PendingFile | null> {
    const owner = userId();
    let lastConnectedAt = clock.now();
    for (;;) {
      try {
        return await kind.files.upload(placeId, file, signal);
      } catch (error) {
        const isOverdue = clock.now() - lastConnectedAt > NOTICED_AFTER_MS;
        const hasFailed = refusalStatus(error) !== null || isOverdue;
        // Without a connection also an answer may come from something in front of the service.
        if (signal.aborted || isRefused(error) || (gateway.connected && hasFailed)) throw error;
        if (gateway.connected) {
          await new Promise<void>((resolve) => void clock.after(RETRY_MS, resolve));
        } else {
          await nextConnection(gateway);
          lastConnectedAt = clock.now();
        }
        if (signal.aborted || userId() !== owner) throw error;
      }
    }
  }

  async function upload(
    placeId: Id,
    list: readonly File[],
    failure: string,
  ): Promise<PendingFile[] | null> {
    const owner = userId();
    const uploaded: PendingFile[] = [];
    const uploadAll = async (signal: AbortSignal): Promise<void> => {
      for (const file of list) {
        const pending = await uploadOne(placeId, file, signal);
        if (!pending) throw new Error("The service has named no file.");
        uploaded.push({ ...pending, name: shownName(pending.name) });
      }
    };
    let isTaken = false;
    await uploadForDraft(uploadAll, {
      failure,
      isCurrent: () => userId() === owner,
      write: (changes) => write(placeId, changes),
      take: () => void (isTaken = true),
    });
    return isTaken ? uploaded : null;
  }

  async function attach(list: readonly File[]): Promise<void> {
    const placeId = writableId();
    if (list.length === 0 || placeId === null || draftOf(placeId).uploading) return;
    const uploaded = await upload(placeId, list.slice(0, max), failed);
    if (!uploaded) return;
    // What is too many makes room for the latest.
    const pendingFiles = [...draftOf(placeId).pendingFiles, ...uploaded].slice(-max);
    write(placeId, { pendingFiles });
  }

  return {
    state: {
      attach,
      paste(clipboard) {
        const placeId = writableId();
        const pictures = picturesIn(clipboard);
        if (pictures.length === 0 || placeId === null || draftOf(placeId).uploading) return false;
        void attach(pictures);
        return true;
      },
      removeFile(key) {
        const placeId = openId();
        if (placeId === null) return;
        const pendingFiles = draftOf(placeId).pendingFiles.filter((file) => file.key !== key);
        write(placeId, { pendingFiles });
      },
    },
    upload,
  };
}

function nextConnection(gateway: Gateway): Promise<void> {
  return new Promise((resolve) => {
    const endListening = listenTo(gateway, {
      connect() {
        endListening();
        resolve();
      },
    });
  });
}

/** Copied pictures; copied text has none. */
function picturesIn(clipboard: DataTransfer | null): File[] {
  return [...(clipboard?.items ?? [])]
    .filter(({ kind, type }) => kind === "file" && type.startsWith("image/"))
    .map((item) => item.getAsFile())
    .filter((file) => file !== null);
}
