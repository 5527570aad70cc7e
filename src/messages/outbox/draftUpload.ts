import { attempt } from "../../core/api/attempt";
import type { Draft } from "./draft";

interface DraftUpload<Answer> {
  write: (changes: Partial<Draft>) => void;
  failure: string;
  /** False once the draft belongs to somebody else. */
  isCurrent?: () => boolean;
  take?: (answer: Answer) => void;
}

/** Uploads for a draft, which tells how it stands and can take it back on its way. */
export function uploadForDraft<Answer>(
  upload: (signal: AbortSignal) => Promise<Answer>,
  { write, failure, isCurrent = () => true, take }: DraftUpload<Answer>,
): Promise<boolean> {
  const ending = new AbortController();
  function cancelUpload(): void {
    ending.abort();
    write({ uploading: false, uploadError: null, cancelUpload: undefined });
  }
  return attempt(() => upload(ending.signal), {
    failure,
    // It can be sent again as it is.
    silence: failure,
    isCurrent: () => !ending.signal.aborted && isCurrent(),
    show: ({ busy, error }) =>
      write({
        uploading: busy,
        uploadError: error,
        cancelUpload: busy ? cancelUpload : undefined,
      }),
    take,
  });
}
