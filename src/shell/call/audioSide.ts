import { Mic, MicOff, Volume2, VolumeX } from "lucide-react";
import type { LucideIcon } from "lucide-react";
import type { CallHud } from "../../voice/CallUiProvider";

/** One of the two directions of a call's sound, with all that its controls need. */
export interface AudioSide {
  title: string;
  settingsTitle: string;
  toggleTitle: (isMuted: boolean) => string;
  Icon: LucideIcon;
  MutedIcon: LucideIcon;
  isMuted: (hud: CallHud) => boolean;
  onToggle: (hud: CallHud) => void;

  /** 1 is as loud as it comes. */
  level: (hud: CallHud) => number;
  maxLevel: number;
  /** Missing when the call does not offer it. */
  onSetLevel: (hud: CallHud) => CallHud["onSetMicGain"];

  devices: (hud: CallHud) => readonly MediaDeviceInfo[];
  deviceId: (hud: CallHud) => string;
  onChoose: (hud: CallHud, id: string) => void;
  /** For devices without a name, with a number behind it. */
  deviceName: string;
}

export const MICROPHONE: AudioSide = {
  title: "Микрофон",
  settingsTitle: "Настройки микрофона",
  toggleTitle: (isMuted) => (isMuted ? "Включить микрофон" : "Выключить микрофон"),
  Icon: Mic,
  MutedIcon: MicOff,
  isMuted: (hud) => Boolean(hud.micMuted && !hud.micWaitsForKey),
  onToggle: (hud) => hud.onToggleMic?.(),
  level: (hud) => hud.micGain ?? 1,
  maxLevel: 2,
  onSetLevel: (hud) => hud.onSetMicGain,
  devices: (hud) => hud.audioInputDevices ?? [],
  deviceId: (hud) => hud.audioInputId ?? "",
  onChoose: (hud, id) => hud.onSetAudioInputId?.(id),
  deviceName: "Микрофон",
};

export const SPEAKER: AudioSide = {
  title: "Звук",
  settingsTitle: "Настройки звука",
  toggleTitle: (isMuted) => (isMuted ? "Включить звук" : "Выключить звук"),
  Icon: Volume2,
  MutedIcon: VolumeX,
  isMuted: (hud) => Boolean(hud.outputMuted),
  onToggle: (hud) => hud.onToggleOutputMute?.(),
  level: (hud) => hud.outputVolume ?? 1,
  maxLevel: 1,
  onSetLevel: (hud) => hud.onSetOutputVolume,
  devices: (hud) => hud.audioOutputDevices ?? [],
  deviceId: (hud) => hud.audioOutputId ?? "",
  onChoose: (hud, id) => hud.onSetAudioOutputId?.(id),
  deviceName: "Вывод",
};
