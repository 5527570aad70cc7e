/*
 * Gathers one flat picture for the frame from two snapshots, the room's state and the device
 * store. It keeps nothing and follows nothing, so a caller has to call it again after either
 * changes, and has to add the `owner` itself.
 */
import type { CallHud } from "../callHud";
import type { VoiceState } from "../voiceStore";
import type { RoomState } from "./roomState";
import { isOutputMuted } from "./roomState";
import { resolveVoiceServerLabel } from "./joining/voiceServerLabel";

/** What the frame shows of any session: where it runs, its devices, and how they are set. */
export function sessionHud(now: RoomState, devices: VoiceState): Omit<CallHud, "owner"> {
  const { settings, noiseSuppressionRuntime: noise } = now;
  const server = { socketUrl: now.voiceSocketUrl, nodes: now.voiceNodeCatalog };
  // A shared screen counts as `cameraOn` too. `outputMuted` is the verdict by which the audio
  // output silences its elements, not the bare flag in the state. A server without a label shows
  // as a dash.
  return {
    voiceServerLabel: resolveVoiceServerLabel(server) ?? "-",
    cameraOn: now.cameraOn || now.screenOn,
    noiseSuppression: settings.noiseSuppression,
    noiseSuppressionMode: noise.engine,
    noiseSuppressionRequestedMode: noise.requestedMode,
    noiseSuppressionEffectiveMode: noise.effectiveMode,
    noiseSuppressionProfileId: noise.effectiveProfileId,
    noiseSuppressionDegraded: noise.degraded,
    noiseSuppressionDegradedReason: noise.degradedReason,
    micGain: settings.micGain,
    outputVolume: settings.outputVolume,
    outputMuted: isOutputMuted(now),
    audioInputDevices: devices.audioInputDevices,
    audioOutputDevices: devices.audioOutputDevices,
    audioInputId: devices.audioInputId,
    audioOutputId: devices.audioOutputId,
  };
}
