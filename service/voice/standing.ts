import type { Id } from "../../src/core/records";

export type MediaTag = "audio" | "camera" | "screen" | "screen-audio";

export interface Permissions {
  connect: boolean;
  speak: boolean;
  video: boolean;
  stream: boolean;
}

/** What the service allows somebody in a room. */
export interface Standing {
  voicePermissions: Permissions;
  muted: boolean;
  deafened: boolean;
}

/** What the others see of somebody. */
export interface MemberState {
  userId: Id;
  muted: boolean;
  deafened: boolean;
  outputMuted: boolean;
  video: boolean;
  stream: boolean;
}

/** The right that each track needs. */
export const RIGHT_TO_SEND: Record<MediaTag, keyof Permissions> = {
  audio: "speak",
  camera: "video",
  screen: "stream",
  "screen-audio": "stream",
};

export const FREE: Standing = {
  voicePermissions: { connect: true, speak: true, video: true, stream: true },
  muted: false,
  deafened: false,
};
