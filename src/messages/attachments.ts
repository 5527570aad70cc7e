import { decodePercents } from "../core/addresses";

const KILOBYTE = 1024;
const MEGABYTE = 1024 * 1024;

/** A file of these is played in place instead of offered for download. */
const AUDIO_FILE_EXTENSIONS: readonly string[] = [
  ".webm",
  ".ogg",
  ".mp3",
  ".wav",
  ".m4a",
  ".aac",
  ".opus",
];

/** The name under which a file was sent: its address carries it in the query parameter "name". */
export function getAttachmentName(fileUrl: string | null | undefined): string {
  if (!fileUrl) {
    return "file";
  }
  const name = new URLSearchParams(fileUrl.split("?")[1] ?? "").get("name");
  if (name) {
    // Older messages carry names that were encoded twice.
    return decodePercents(name);
  }
  return fileUrl.slice(fileUrl.lastIndexOf("/") + 1) || "file";
}

export type FileKind = "audio" | "image" | "file";

const IMAGE_NAME = /\.(?:png|jpe?g|gif|webp|bmp)$/i;

/** Whether a file is played, shown or offered, as its name tells. */
export function fileKindOf(name: string): FileKind {
  if (isAudioFileName(name)) return "audio";
  return IMAGE_NAME.test(name) ? "image" : "file";
}

export function isAudioFileName(name: string | null | undefined): boolean {
  const lowerCased = (name ?? "").toLowerCase();
  return AUDIO_FILE_EXTENSIONS.some((extension) => lowerCased.endsWith(extension));
}

/** A file's size beside its name; nothing when it is unknown. */
export function formatSize(bytes: number | null | undefined): string {
  if (bytes === null || bytes === undefined || Number.isNaN(bytes)) {
    return "";
  }
  if (bytes < KILOBYTE) {
    return `${bytes} B`;
  }
  return bytes < MEGABYTE
    ? `${(bytes / KILOBYTE).toFixed(1)} KB`
    : `${(bytes / MEGABYTE).toFixed(1)} MB`;
}
