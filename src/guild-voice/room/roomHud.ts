import { askShell } from "../../core/desktopShell";
import { guildIdOf } from "../../core/recordFields";
import type { CallHud } from "../../voice/callHud";
import { isInDmCall } from "../../voice/callUiStore";
import { formatPttKey, hasPushToTalk } from "../../voice/settings/pttKey";
import { qualityProbes } from "../../voice/session/line/connectionQuality";
import { isInVoice } from "../../voice/voiceStore";
import { sessionHud } from "../../voice/session/sessionHud";
import { isMicrophoneOff, waitsForKey } from "../../voice/session/ownMicrophone";
import type { GuildVoiceRoom } from "./guildVoiceRoom";

/** As long as the user wants to be in it, lets the rest of the client show and steer the room. */
export function publishHud(room: GuildVoiceRoom): void {
  const { dependencies, controls, camera, output, recovery } = room;
  const { voice, callUi } = dependencies;
  const { setAudioInputId, setAudioOutputId, refreshAudioDevices } = voice.getState();
  // The same ones each time: the store ignores a record that shows nothing new, and would keep the old ones.
  const operations: Partial<CallHud> = {
    onToggleMic: controls.toggleMic,
    onToggleCamera: camera.toggleCamera,
    onToggleNoise: controls.toggleNoiseSuppression,
    onTogglePtt: hasPushToTalk() ? controls.togglePushToTalk : undefined,
    onSetMicGain: controls.updateMicGain,
    onSetOutputVolume: output.updateOutputVolume,
    onToggleOutputMute: output.toggleOutputMute,
    onSetAudioInputId: setAudioInputId,
    onSetAudioOutputId: setAudioOutputId,
    onRefreshDevices: () => void refreshAudioDevices(),
    onEnd: () => room.leaveChannel(),
    onReconnect: recovery.manualReconnect,
    ...qualityProbes(room),
  };

  /** A call goes first: the room shows itself again when it is over, or has not come about. */
  const isWanted = (): boolean => !isInDmCall(callUi.getState()) && isInVoice(voice.getState());
  const shown = (): CallHud | null => (isWanted() ? describe(room) : null);
  const publish = (): void => {
    const hud = shown();
    if (hud) callUi.getState().setHud({ ...hud, ...operations });
    else callUi.getState().clearHud("guild");
  };
  room.follow(() => Object.values(shown() ?? [null]), publish);
}

/** The desktop shell marks a client that is in a voice room. */
export function tellShellOfVoice({ state, follow }: GuildVoiceRoom) {
  const tell = (active: boolean): void =>
    void askShell((shell) => shell.setVoiceActive?.({ source: "server", active }));
  follow(() => [state.getState().connected], tell);
}

function describe({ state, dependencies }: GuildVoiceRoom): CallHud {
  const now = state.getState();
  const voice = dependencies.voice.getState();
  const { voiceChannel: channel } = voice;
  return {
    ...sessionHud(now, voice),
    owner: "guild",
    guildId: guildIdOf(channel),
    channelId: now.roomId,
    title: now.connected && now.lineStands ? "Голосовая связь подключена" : "Ожидание подключения",
    subtitle: channel?.guild?.name || channel?.guildName || channel?.name || "Сервер",
    micMuted: isMicrophoneOff(now),
    micWaitsForKey: waitsForKey(now),
    pushToTalk: now.settings.pushToTalk && now.hasPttKey,
    pttActive: now.pttActive,
    pttKey: formatPttKey(now.settings.pttKey),
  };
}
