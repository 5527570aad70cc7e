import { toId } from "../../core/recordFields";

export interface StageEntry {
  /** Of the participant. */
  id: unknown;
  hasVideo?: boolean;
  /** The video is a shared screen. */
  isScreenStream?: boolean;
  /** The participant is the user of this client. */
  isLocal?: boolean;
}

export interface StageSelection<T extends StageEntry> {
  /** Whether a stage is called for at all. */
  hasStageLayout: boolean;
  stageVideoEntries: T[];
  primaryStageEntry: T | null;
  /** Everybody else, with or without video. */
  stageStripEntries: T[];
}

interface StageOptions {
  requireScreenForStage?: boolean;
  preferLocalScreen?: boolean;
}

/** Whose picture is the large one. The user's own choice counts as long as it has a video. */
export function selectPrimaryStageEntry<T extends StageEntry>(
  entries: readonly T[] | null | undefined,
  selectedId?: unknown,
  { requireScreenForStage = true, preferLocalScreen = false }: StageOptions = {},
): StageSelection<T> {
  const all = Array.isArray(entries) ? (entries as readonly T[]) : [];
  const withVideo = all.filter((entry) => entry.hasVideo);
  const chosenId = toId(selectedId);
  const primary =
    (chosenId !== null && withVideo.find((entry) => toId(entry.id) === chosenId)) ||
    withVideo.find(
      (entry) => entry.isScreenStream && Boolean(entry.isLocal) === preferLocalScreen,
    ) ||
    withVideo.find((entry) => entry.isScreenStream) ||
    withVideo.find((entry) => !entry.isLocal) ||
    withVideo[0] ||
    null;
  const primaryId = toId(primary?.id);
  return {
    hasStageLayout: requireScreenForStage
      ? withVideo.some((entry) => entry.isScreenStream)
      : withVideo.length > 0,
    stageVideoEntries: withVideo,
    primaryStageEntry: primary,
    stageStripEntries: primary
      ? all.filter((entry) => entry !== primary && toId(entry.id) !== primaryId)
      : [...all],
  };
}
