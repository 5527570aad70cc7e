/** Formats for voice messages, the preferred one first. */
const VOICE_MIME_TYPES: readonly string[] = [
  "audio/webm;codecs=opus",
  "audio/webm",
  "audio/ogg;codecs=opus",
  "audio/ogg",
  "audio/mp4",
];

/** The format to record in; the empty text leaves the choice to the recorder. */
export function pickVoiceMimeType(): string {
  if (typeof MediaRecorder === "undefined" || !MediaRecorder.isTypeSupported) {
    return "";
  }
  return VOICE_MIME_TYPES.find((type) => MediaRecorder.isTypeSupported(type)) ?? "";
}

const EXTENSIONS: readonly (readonly [part: string, extension: string])[] = [
  ["ogg", "ogg"],
  ["mp4", "m4a"],
  ["mpeg", "mp3"],
  ["wav", "wav"],
];

/** The ending of a recording's file name, without the point. */
export function getVoiceExtension(mimeType: string | null | undefined): string {
  const type = (mimeType ?? "").toLowerCase();
  return EXTENSIONS.find(([part]) => type.includes(part))?.[1] ?? "webm";
}
