/*
 * Keeps the taskbar's record of a placed or answered call up to date and tells the desktop shell
 * whether that call is connected. The operations behind the buttons are gathered once, while
 * describeCall works out the changing part anew from the call, its media state and the voice
 * settings. Two followers carry changes outwards, one to the record and one to the shell. When the
 * call closes, both are withdrawn.
 */
import { askShell } from "../../core/desktopShell";
import type { CallHud } from "../../voice/callHud";
import { sessionHud } from "../../voice/session/sessionHud";
import { CONNECTION_STAGE_LABELS } from "../connectionStage";
import { isMicrophoneOff } from "../../voice/session/ownMicrophone";
import type { CallBase } from "./callBase";

/** Lets the taskbar show and steer the call that the user has placed or answered. */
export function publishCall(call: CallBase): void {
  const { store, session, dependencies } = call;
  const { voice, callUi } = dependencies;
  const { setAudioInputId, setAudioOutputId, refreshAudioDevices } = voice.getState();
  // The operations below come from this one snapshot, so the store has to keep the same functions
  // for as long as the call lives.
  const now = store.getState();
  // Made only once, because the taskbar keeps the older record, with its operations, while both show the same.
  const operations: Partial<CallHud> = {
    onToggleMic: now.toggleAudio,
    onToggleCamera: now.toggleVideo,
    onToggleNoise: now.toggleNoiseSuppression,
    onSetMicGain: now.updateMicGain,
    onSetOutputVolume: now.updateOutputVolume,
    onToggleOutputMute: now.toggleOutputMute,
    onSetAudioInputId: setAudioInputId,
    onSetAudioOutputId: setAudioOutputId,
    onRefreshDevices: () => void refreshAudioDevices(),
    onEnd: now.endCall,
    // The session is looked up at the press, because a call may get another one while it runs;
    // without a session nothing happens.
    onReconnect: () => session.getState()?.room.recovery.manualReconnect(),
    getQualityStats: async () => session.getState()?.quality.getQualityStats() ?? null,
    getQualityMs: async () => session.getState()?.quality.getQualityMs() ?? null,
  };

  const shown = (): CallHud | null => {
    const { status } = store.getState().callState;
    return status === "outgoing" || status === "connected" ? describeCall(call) : null;
  };
  // describeCall returns a new object on every run, so its values are followed and not the object.
  // With nothing to show the list is [null].
  call.follow(
    () => Object.values(shown() ?? [null]),
    () => {
      const hud = shown();
      if (hud) callUi.getState().setHud({ ...hud, ...operations });
      else callUi.getState().clearHud("dm");
    },
  );

  const tellShell = (active: boolean): void =>
    void askShell((shell) => shell.setVoiceActive?.({ source: "dm", active }));
  // An outgoing call already stands in the taskbar but is not yet active for the shell; that takes
  // the status "connected".
  call.follow(() => [store.getState().callState.status === "connected"], tellShell);
  // Closing may come while the call is still shown, so both are withdrawn here whatever the status
  // is.
  call.onClose(() => {
    tellShell(false);
    callUi.getState().clearHud("dm");
  });
}

function describeCall({ store, media, dependencies }: CallBase): CallHud {
  const { callState, connectionStage, callTitle } = store.getState();
  const now = media.getState();
  const isCalling = callState.status === "outgoing";
  const standing = isCalling ? "Звоним..." : "Голосовая связь подключена";
  // While the line doesn't stand, both kinds of call say that they wait. An outgoing call over a
  // standing line says "Звоним...", unless a connection stage is set, whose label then goes first.
  const title = now.connected && now.lineStands ? standing : "Ожидание подключения";
  // The session's fields come first, so that the call's own fields below win where both have one.
  return {
    ...sessionHud(now, dependencies.voice.getState()),
    owner: "dm",
    dialogId: callState.dialogId,
    title: isCalling && connectionStage !== null ? CONNECTION_STAGE_LABELS[connectionStage] : title,
    subtitle: callTitle,
    micMuted: isMicrophoneOff(now),
  };
}
