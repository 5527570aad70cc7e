/*
 * Draws one side of the call's sound, microphone or speaker, as a mute button joined to a caret
 * that opens a box. What differs between the sides comes from the `side` object: icons, titles,
 * and how to read and steer the record. The same code therefore serves both.
 */
import { ChevronUp } from "lucide-react";
import { IconButton } from "../../ui/IconButton";
import { DeviceField, LevelField } from "./AudioFields";
import type { AudioSide } from "./audioSide";
import { useCallControl, useCallHud } from "./useCallHud";
import { CallPopup } from "./CallPopup";

/** Switches the microphone or the speaker off and on, with a box for its level and device. */
export function AudioControl({ side }: { side: AudioSide }) {
  return (
    <CallPopup
      className="is-split"
      before={<MuteButton side={side} />}
      button={{
        className: "btn-icon taskbar-call-caret",
        title: side.settingsTitle,
        children: <ChevronUp size={14} strokeWidth={2} aria-hidden />,
      }}
    >
      <b>{side.title}</b>
      <LevelField side={side} label="Громкость" />
      <DeviceField side={side} label="Устройство" />
      <NoDevices side={side} />
    </CallPopup>
  );
}

function MuteButton({ side }: { side: AudioSide }) {
  // A missing value counts as not muted. A press doesn't change this itself; the button turns when
  // the record does.
  const isMuted = useCallHud(side.isMuted) ?? false;
  const control = useCallControl();
  return (
    <IconButton
      icon={isMuted ? side.MutedIcon : side.Icon}
      size={20}
      label={side.toggleTitle(isMuted)}
      className={`taskbar-call-button ${isMuted ? "is-off" : ""}`}
      onClick={() => control(side.onToggle)}
    />
  );
}

function NoDevices({ side }: { side: AudioSide }) {
  // The note stands in for `DeviceField`, which draws nothing for an empty list.
  const hasNone = useCallHud((hud) => side.devices(hud).length === 0);
  return hasNone ? <p className="taskbar-call-note">Нет устройств.</p> : null;
}
