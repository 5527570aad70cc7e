/*
 * Draws the call panel of the taskbar from three sources: the record of the running call, the
 * direct call and the voice room. The heading needs no record, so it already stands while a room
 * is being joined; the controls wait for the record. Heading and way back are worked out together
 * from the same values, while each control reads the record for itself.
 */
import { PhoneOff, Settings } from "lucide-react";
import { useId, useState } from "react";
import { useDmCall } from "../../calls/dmCallContext";
import { useCallUi } from "../../voice/CallUiProvider";
import { IconButton } from "../../ui/IconButton";
import { leaveFocusAround } from "../../ui/leaveFocusAround";
import { useVoice } from "../../voice/VoiceProvider";
import { AudioControl } from "./AudioControl";
import { MICROPHONE, SPEAKER } from "./audioSide";
import { useCallControl, useCallHud } from "./useCallHud";
import { callHeading, callPlace } from "./callPlace";
import { useIsCallPanelVisible } from "./callPresence";
import { CallSettings } from "./CallSettings";
import { QualityControl } from "./QualityControl";
import { useGoToCall } from "./useGoToCall";
import "./TaskbarCall.css";

/** The running call in the middle of the taskbar: what it is, the way back to it, and its controls. */
export function TaskbarCall() {
  const hasHud = useCallUi(({ hud }) => hud !== null);
  // Ties the section to its heading, so that the call's title is also the accessible name of the
  // region.
  const titleId = useId();
  return useIsCallPanelVisible() ? (
    <section ref={leaveFocusAround} className="taskbar-call" aria-labelledby={titleId}>
      <Heading titleId={titleId} />
      {hasHud && <Controls />}
    </section>
  ) : null;
}

function Heading({ titleId }: { titleId: string }) {
  // The subtitle is a button only when there is a place to go to; without one it is plain text.
  const { title, subtitle, place } = useCallSummary();
  const goToCall = useGoToCall();
  return (
    <div className="taskbar-call-heading">
      <b id={titleId} className="truncate" title={title}>
        {title}
      </b>
      {subtitle && place ? (
        <button
          type="button"
          className="btn-link truncate"
          title="Вернуться к звонку"
          onClick={() => goToCall(place)}
        >
          {subtitle}
        </button>
      ) : (
        <span className="truncate">{subtitle}</span>
      )}
    </div>
  );
}

function useCallSummary() {
  // Takes just the fields that the heading and the way back need. Without a record the result is
  // null, and the room or the direct call has to be enough.
  const record = useCallUi(
    ({ hud }) =>
      hud && {
        title: hud.title,
        subtitle: hud.subtitle,
        dialogId: hud.dialogId,
        guildId: hud.guildId,
        channelId: hud.channelId,
      },
  );
  const call = useDmCall(({ callState }) => callState);
  const channel = useVoice((voice) => voice.voiceChannel);
  // The direct call counts for the place but not for the heading. An incoming one leads to its
  // dialog even while a guild call has the record.
  return { ...callHeading(record, channel), place: callPlace(record, call, channel) };
}

function Controls() {
  // Held here and not in the panel, so that an open settings dialog goes away together with the
  // controls when the record is cleared.
  const [isSettingsOpen, setSettingsOpen] = useState(false);
  // Without `onEnd` the button is left out instead of being drawn disabled.
  const canEnd = useCallHud((hud) => Boolean(hud.onEnd));
  // Marks the whole group while push-to-talk is on; the end button overrides the mark for itself.
  const hasKeyToTalk = useCallHud((hud) => Boolean(hud.pushToTalk));
  const control = useCallControl();
  return (
    <div className="taskbar-call-controls" data-takes-keyboard={hasKeyToTalk}>
      <QualityControl />
      <AudioControl side={MICROPHONE} />
      <AudioControl side={SPEAKER} />
      {canEnd && (
        <IconButton
          icon={PhoneOff}
          size={20}
          label="Отключиться"
          className="taskbar-call-button is-danger"
          // There is no key to talk by any more: whoever has written writes on.
          data-takes-keyboard={false}
          onClick={() => control((hud) => hud.onEnd?.())}
        />
      )}
      <IconButton
        icon={Settings}
        size={20}
        label="Настройки звонка"
        className="taskbar-call-button"
        onClick={() => setSettingsOpen(true)}
      />
      {isSettingsOpen && <CallSettings onClose={() => setSettingsOpen(false)} />}
    </div>
  );
}
