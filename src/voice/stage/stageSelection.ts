import { toId } from "../../core/recordFields";

interface StageEntry {
  /** Of the participant. */
  id: unknown;
  hasVideo?: boolean;
  /** The video is a shared screen. */
  isScreenStream?: boolean;
  /** The participant is the user of this client. */
  isLocal?: boolean;
}

/** Whose picture is the large one. The user's own choice counts as long as it has a video. */
export function selectPrimaryStageEntry<T extends StageEntry>(
  entries: readonly T[],
  selectedId: unknown,
): T | null {
  const withVideo = entries.filter((entry) => entry.hasVideo);
  const chosenId = toId(selectedId);
  return (
    (chosenId !== null && withVideo.find((entry) => toId(entry.id) === chosenId)) ||
    withVideo.find((entry) => entry.isScreenStream && !entry.isLocal) ||
    withVideo.find((entry) => entry.isScreenStream) ||
    withVideo.find((entry) => !entry.isLocal) ||
    withVideo[0] ||
    null
  );
}
