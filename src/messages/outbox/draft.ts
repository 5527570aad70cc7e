import { attempt } from "../../core/api/attempt";
import { uniqueId } from "../../core/uniqueId";
import type { PendingFile } from "../chatKind";
import type { PostFields } from "./destination";
import type { Letter } from "./letters";

/** A file on its way to the service. */
export interface Upload {
  readonly key: string;
  /** What is said while it lasts. */
  readonly label: string;
  readonly cancel: () => void;
}

/** What is being written in one place. It waits there while the user is somewhere else. */
export interface Draft {
  readonly text: string;
  readonly pendingFiles: readonly PendingFile[];
  readonly uploading: readonly Upload[];
  readonly uploadError: string | null;
  readonly post?: PostFields;
}

export const NO_DRAFT: Draft = {
  text: "",
  pendingFiles: [],
  uploading: [],
  uploadError: null,
};

/** Whether a draft takes a letter's files as well: none gives way to another. */
export function hasRoomFor(
  { message: { files } }: Letter,
  { pendingFiles, uploading }: Pick<Draft, "pendingFiles" | "uploading">,
  maxFiles: number,
): boolean {
  return files.length === 0 || files.length + pendingFiles.length + uploading.length <= maxFiles;
}

interface DraftUpload<Answer> {
  read: () => Draft;
  write: (changes: Partial<Draft>) => void;
  label?: string;
  failure: string;
  take?: (answer: Answer) => void;
}

/**
 * Uploads for a draft, which tells how it stands and can take it back on its way. Beside others each has its own
 * sign; one that is no longer among them concerns nobody.
 */
export function uploadForDraft<Answer>(
  upload: (signal: AbortSignal) => Promise<Answer>,
  { read, write, label = "Загружаем вложение...", failure, take }: DraftUpload<Answer>,
): Promise<boolean> {
  const ending = new AbortController();
  const own: Upload = {
    key: uniqueId(),
    label,
    cancel() {
      ending.abort();
      write({ uploading: others() });
    },
  };
  const others = (): Upload[] => read().uploading.filter((one) => one !== own);
  // It may be waiting for a connection.
  const end = new Promise<never>((_, reject) => {
    ending.signal.addEventListener("abort", reject);
  });
  return attempt(() => Promise.race([upload(ending.signal), end]), {
    failure,
    // It can be sent again as it is.
    silence: failure,
    isCurrent: () => read().uploading.includes(own),
    show({ busy, error }) {
      if (busy) write({ uploading: [...others(), own], uploadError: null });
      else write({ uploading: others(), uploadError: error ?? read().uploadError });
    },
    take,
  });
}
