import { isRefused, refusalStatus } from "../../core/api/refusal";
import { listenTo } from "../../core/gateway/listenTo";
import type { Gateway } from "../../core/gateway/listenTo";
import { shownName } from "../../core/people/shownName";
import type { Id } from "../../core/records";
import type { PendingFile } from "../chatKind";
import { uploadForDraft } from "../outbox/draft";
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
  /** Gives null when one of them fails or is taken back; the place then holds the reason. */
  upload: (
    placeId: Id,
    files: readonly File[],
    texts: { label?: string; failure: string },
  ) => Promise<PendingFile[] | null>;
}

export function waitingFiles({
  kind,
  gateway,
  clock,
  openId,
  writableId,
  draftOf,
  write,
}: PartDependencies<WaitingFiles>): FileUploads {
  const { max, failed } = kind.files;

  /** What was recorded can't be chosen again: it waits for the line, like any message. */
  async function uploadOne(
    placeId: Id,
    file: File,
    signal: AbortSignal,
  ): Promise<PendingFile | null> {
    let furthest = 0;
    let lastSignAt = clock.now();
    /** The same way gone again is no progress: something may end every try at the same place. */
    function noteProgress({ loaded }: { loaded: number }): void {
      if (loaded <= furthest) return;
      furthest = loaded;
      lastSignAt = clock.now();
    }
    for (;;) {
      try {
        return await kind.files.upload(placeId, file, signal, noteProgress);
      } catch (error) {
        const isOverdue = clock.now() - lastSignAt > NOTICED_AFTER_MS;
        const hasFailed = refusalStatus(error) !== null || isOverdue;
        // Without a connection also an answer may come from something in front of the service.
        if (signal.aborted || isRefused(error) || (gateway.connected && hasFailed)) throw error;
        if (gateway.connected) {
          await new Promise<void>((resolve) => void clock.after(RETRY_MS, resolve));
        } else {
          await nextConnection(gateway);
          lastSignAt = clock.now();
        }
        if (signal.aborted) throw error;
      }
    }
  }

  async function upload(
    placeId: Id,
    list: readonly File[],
    texts: { label?: string; failure: string },
  ): Promise<PendingFile[] | null> {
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
      ...texts,
      read: () => draftOf(placeId),
      write: (changes) => write(placeId, changes),
      take: () => void (isTaken = true),
    });
    return isTaken ? uploaded : null;
  }

  const isBusy = (placeId: Id): boolean => draftOf(placeId).uploading.length > 0;

  async function attach(list: readonly File[]): Promise<void> {
    const placeId = writableId();
    if (list.length === 0 || placeId === null || isBusy(placeId)) return;
    const uploaded = await upload(placeId, list.slice(0, max), { failure: failed });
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
        if (pictures.length === 0 || placeId === null || isBusy(placeId)) return false;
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
