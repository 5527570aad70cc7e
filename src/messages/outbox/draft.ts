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
