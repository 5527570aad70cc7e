/*
 * Lists the people who show a picture but are not on the stage, as a row of buttons. A press asks
 * the call view to put that person on the stage, which takes his card out of the strip and brings
 * back the one who stood there, if he still has a picture.
 */
import { memo } from "react";
import { Avatar } from "../../ui/Avatar";
import { wheelSideways } from "../../ui/wheelSideways";
import { pictureClass } from "../../voice/stage/pictureClass";
import { StatusMarks } from "../../voice/stage/StatusMarks";
import { StreamVideo } from "../../voice/stage/StreamVideo";
import type { ParticipantEntry } from "../../voice/stage/participantEntry";
import { useCallView, useIsSpeaking, useOpenCallView, usePersonStatus } from "./callViewContext";
import "./StageStrip.css";

/** The other pictures: a press puts one on the stage. */
export function StageStrip() {
  // With 2 and 3 showing video and 2 on the stage, only 3 is left here.
  const pictures = useCallView(({ people, stageUserId }) =>
    people.filter(({ id, hasVideo }) => hasVideo && id !== stageUserId),
  );
  // An empty list draws nothing at all, not even the container.
  return (
    pictures.length > 0 && (
      <div ref={wheelSideways} className="dm-call-inline-strip">
        {pictures.map((person) => (
          <StripCard key={person.id} person={person} />
        ))}
      </div>
    )
  );
}

/**
 * Memoized on the person's entry; speaking and status come through hooks of its own, so a change
 * there needs no new entry from the strip.
 */
const StripCard = memo(function StripCard({ person }: { person: ParticipantEntry }) {
  const { view } = useOpenCallView();
  const isSpeaking = useIsSpeaking(person);
  const status = usePersonStatus(person);
  const { id, name, stream, isScreenStream } = person;
  return (
    <button
      type="button"
      className={`dm-call-inline-strip-card ${isSpeaking ? "is-speaking" : ""}`}
      title={name}
      aria-label={name}
      onClick={() => view.getState().selectStage(id)}
      onContextMenu={(event) =>
        view.getState().openVolumeMenu(event, person, isScreenStream ? "screen" : "voice")
      }
    >
      {stream && <StreamVideo stream={stream} className={pictureClass(person)} />}
      <span className="dm-call-inline-strip-name">
        <Avatar image={person.avatarUrl} name={person.initials} />
        <span className="truncate" dir="auto">
          {name}
        </span>
        <StatusMarks {...status} isCompact />
      </span>
      <span className="dm-call-inline-strip-tag">{isScreenStream ? "SCREEN" : "CAM"}</span>
    </button>
  );
});
