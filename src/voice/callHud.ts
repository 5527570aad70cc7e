import type { Id } from "../core/records";
import type { NoiseEngine } from "./microphone/noiseEngine";
import type { NoiseSuppressionOption } from "./settings/noiseSuppressionOption";

export interface VoiceQualityStats {
  rttMs: number | null;
  jitterMs: number | null;
  packetLossPct: number | null;
  iceType: string | null;
  iceProtocol: string | null;
}

export type CallOwner = "guild" | "dm";

/**
 * The one live voice session as others show and steer it. The guild room and the call publish it;
 * a control is shown only when the record carries its operation.
 */
export interface CallHud {
  owner: CallOwner;
  title?: string | null;
  subtitle?: string | null;
  guildId?: Id | null;
  channelId?: Id | null;
  dialogId?: Id | null;
  voiceServerLabel?: string | null;

  /** The microphone sends nothing, for whatever reason. */
  micMuted?: boolean;
  /** Merely until the push-to-talk key is held: then its button shows it as open, and shuts it. */
  micWaitsForKey?: boolean;
  cameraOn?: boolean;
  outputMuted?: boolean;
  /** 0 to 2. */
  micGain?: number;
  /** 0 to 1. */
  outputVolume?: number;
  pushToTalk?: boolean;
  /** The push-to-talk key is held now. */
  pttActive?: boolean;
  /** The key's short label, not its code. */
  pttKey?: string | null;

  noiseSuppression?: boolean;
  noiseSuppressionMode?: NoiseEngine | null;
  noiseSuppressionRequestedMode?: NoiseSuppressionOption | null;
  noiseSuppressionEffectiveMode?: NoiseSuppressionOption | null;
  noiseSuppressionProfileId?: string | null;
  noiseSuppressionDegraded?: boolean;
  noiseSuppressionDegradedReason?: string | null;

  audioInputDevices?: readonly MediaDeviceInfo[];
  audioOutputDevices?: readonly MediaDeviceInfo[];
  /** The empty text is the system's default device. */
  audioInputId?: string;
  audioOutputId?: string;

  onToggleMic?: () => void;
  onToggleCamera?: () => void;
  onToggleNoise?: () => void;
  onTogglePtt?: () => void;
  onSetMicGain?: (value: number | string) => void;
  onSetOutputVolume?: (value: number | string) => void;
  onToggleOutputMute?: () => void;
  onSetAudioInputId?: (id: string) => void;
  onSetAudioOutputId?: (id: string) => void;
  onRefreshDevices?: () => void;
  onEnd?: () => void;
  onReconnect?: () => void;
  getQualityStats?: () => Promise<VoiceQualityStats | null>;
  getQualityMs?: () => Promise<number | null>;
}

/**
 * What of a record a reader can see, as one text. Publishers rebuild the record with fresh operations
 * on every change of theirs; equal signatures tell that nothing shown has changed.
 */
export function buildHudSignature(hud: CallHud | null | undefined): string {
  if (!hud) {
    return "";
  }
  return [
    text(hud.owner),
    text(hud.title),
    text(hud.subtitle),
    text(hud.voiceServerLabel),
    id(hud.dialogId),
    id(hud.guildId),
    id(hud.channelId),
    flag(hud.micMuted),
    flag(hud.micWaitsForKey),
    flag(hud.cameraOn),
    flag(hud.noiseSuppression),
    text(hud.noiseSuppressionMode),
    text(hud.noiseSuppressionRequestedMode),
    text(hud.noiseSuppressionEffectiveMode),
    text(hud.noiseSuppressionProfileId),
    flag(hud.noiseSuppressionDegraded),
    text(hud.noiseSuppressionDegradedReason),
    level(hud.micGain),
    level(hud.outputVolume),
    flag(hud.outputMuted),
    flag(hud.pushToTalk),
    flag(hud.pttActive),
    text(hud.pttKey),
    text(hud.audioInputId),
    text(hud.audioOutputId),
    buildDeviceSignature(hud.audioInputDevices),
    buildDeviceSignature(hud.audioOutputDevices),
  ].join("|");
}

function buildDeviceSignature(
  devices: readonly Pick<MediaDeviceInfo, "deviceId" | "label">[] | null | undefined,
): string {
  return (devices ?? [])
    .map((device) => `${text(device.deviceId)}:${text(device.label)}`)
    .join("|");
}

function text(value: string | null | undefined): string {
  return value ?? "";
}

function id(value: Id | null | undefined): string {
  return value != null && Number.isFinite(Number(value)) ? String(Number(value)) : "";
}

function flag(value: boolean | undefined): string {
  return value ? "1" : "0";
}

/** A slider moves in finer steps than anybody sees. */
function level(value: number | undefined): string {
  return value !== undefined && Number.isFinite(value) ? value.toFixed(2) : "";
}
