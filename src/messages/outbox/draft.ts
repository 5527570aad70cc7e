import type { PendingFile } from "../chatKind";
import type { PostFields } from "./destination";
import type { Letter } from "./letters";

/** What is being written in one place. It waits there while the user is somewhere else. */
export interface Draft {
  readonly text: string;
  readonly pendingFiles: readonly PendingFile[];
  readonly uploading: boolean;
  /** While something is on its way. */
  readonly cancelUpload?: () => void;
  readonly uploadError: string | null;
  readonly post?: PostFields;
}

export const NO_DRAFT: Draft = {
  text: "",
  pendingFiles: [],
  uploading: false,
  uploadError: null,
  cancelUpload: undefined,
};

/** Whether a draft takes a letter's files as well: none gives way to another. */
export function hasRoomFor(
  { message: { files } }: Letter,
  { pendingFiles, uploading }: Pick<Draft, "pendingFiles" | "uploading">,
  maxFiles: number,
): boolean {
  return files.length === 0 || files.length + pendingFiles.length + Number(uploading) <= maxFiles;
}
