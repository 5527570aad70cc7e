import { attempt } from "../../core/api/attempt";
import { uniqueId } from "../../core/uniqueId";
import type { Draft, Upload } from "./draft";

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
