/*
 * Shows the row of buttons under a call. While the call rings for the user it holds only the two
 * answers; in other states it holds the call controls, with a row of participants before them once
 * somebody is on the stage. The status comes from the call's store, and the stage from the view's
 * store, which a click on a participant changes.
 */
import { Phone, PhoneOff } from "lucide-react";
import { leaveFocusAround } from "../../ui/leaveFocusAround";
import { asNewcomer } from "../../ui/newcomers";
import { wheelSideways } from "../../ui/wheelSideways";
import { ParticipantChip } from "../../voice/stage/ParticipantChip";
import { useDmCall, useDmCallStores } from "../dmCallContext";
import { CallControls } from "./CallControls";
import type { ParticipantEntry } from "../../voice/stage/participantEntry";
import { useCallView, useOpenCallView } from "./callViewContext";
import "./CallActions.css";

/** The answer to a call that rings, and then all that is done in it. */
export function CallActions() {
  const status = useDmCall(({ callState }) => callState.status);
  // Without a stage the panel shows the people in a row of its own, so the chips here would repeat
  // them.
  const hasStage = useCallView(({ stageUserId }) => stageUserId !== null);
  return (
    <div ref={standUnderKeyboard} className="dm-call-inline-actions" tabIndex={-1}>
      {status === "incoming" ? (
        <Answer />
      ) : (
        <>
          {hasStage && <Participants />}
          <CallControls />
        </>
      )}
    </div>
  );
}

/** The button that began the call went with the dialog's header. */
function standUnderKeyboard(actions: HTMLElement | null): void {
  // Focus falls back to the body when the focused element is removed, and only then is it taken;
  // focus that rests elsewhere, as in a text field, stays there. React also calls a ref with null
  // on unmount, hence the optional call. The container can take focus from a script because of its
  // tabIndex of -1.
  if (document.activeElement === document.body) actions?.focus({ preventScroll: true });
}

/**
 * Offers to decline or to accept. The component goes as soon as the status is no longer
 * "incoming", and leaveFocusAround is set on the element that goes with it.
 */
function Answer() {
  const { accept, reject } = useDmCall((call) => ({
    accept: call.acceptIncomingCall,
    reject: call.rejectIncomingCall,
  }));
  return (
    <div ref={leaveFocusAround} className="dm-call-inline-answer">
      <button ref={asNewcomer} type="button" className="btn-ghost" onClick={reject}>
        <PhoneOff aria-hidden size={18} strokeWidth={1.75} />
        Отклонить
      </button>
      <button ref={asNewcomer} type="button" className="btn" onClick={() => void accept()}>
        <Phone aria-hidden size={18} strokeWidth={1.75} />
        Принять
      </button>
    </div>
  );
}

/** Everybody, also who shows no picture. */
function Participants() {
  const people = useCallView((view) => view.people);
  return (
    <div ref={wheelSideways} className="dm-call-inline-mini-participants">
      {people.map((person) => (
        <Participant key={person.id} person={person} />
      ))}
    </div>
  );
}

/**
 * A chip for one person: a press puts that person on the stage, and the context menu opens the
 * volume of the voice, even for somebody who shares a screen.
 */
function Participant({ person }: { person: ParticipantEntry }) {
  const { view } = useOpenCallView();
  const isActive = useCallView(({ stageUserId }) => stageUserId === person.id);
  return (
    <ParticipantChip
      person={person}
      state={useDmCallStores().media}
      isActive={isActive}
      onSelect={() => view.getState().selectStage(person.id)}
      onContextMenu={(event) => view.getState().openVolumeMenu(event, person, "voice")}
    />
  );
}
