import { memo } from "react";
import { useStore } from "zustand";
import { callTypeLabel } from "../../core/dialogs/callTypeLabel";
import { Avatar } from "../../ui/Avatar";
import { StatusMarks } from "../../voice/stage/StatusMarks";
import { useDmCall } from "../dmCallContext";
import { useIsSpeaking, useOpenCallView, usePersonStatus } from "./callViewContext";
import type { PersonCard } from "./personCards";
import "./PeopleRow.css";

/** Everybody's face, as long as nobody shows a picture. */
export function PeopleRow() {
  const { cards } = useStore(useOpenCallView().cards);
  return (
    <ul className="dm-call-inline-avatars">
      {cards.map((card) => (
        <Face key={card.person.id} card={card} />
      ))}
    </ul>
  );
}

const Face = memo(function Face({ card: { person, phase } }: { card: PersonCard }) {
  const { view } = useOpenCallView();
  const isSpeaking = useIsSpeaking(person);
  const status = usePersonStatus(person);
  const isOffered = useDmCall(({ callState }) => callState.status === "incoming");
  const { name, isLocal, isRinging } = person;
  const marks = [
    "dm-call-inline-card",
    isSpeaking && "is-speaking",
    isRinging && "is-ringing",
    phase !== "stable" && `is-${phase}`,
  ];
  return (
    // oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions
    <li
      className={marks.filter(Boolean).join(" ")}
      // From the keyboard the menu key opens the volume, as the right button does.
      tabIndex={isLocal ? undefined : 0}
      onContextMenu={(event) => view.getState().openVolumeMenu(event, person, "voice")}
    >
      <Avatar image={person.avatarUrl} name={person.initials} alt={name}>
        {/* Whoever is still being called has shut nothing. */}
        {!isOffered && <StatusMarks {...status} />}
      </Avatar>
      <span className="dm-call-inline-card-name truncate" dir="auto">
        {name}
      </span>
      {isRinging && <Ringing />}
    </li>
  );
});

function Ringing() {
  const { status, type } = useDmCall(({ callState }) => callState);
  // Whoever answers wants to know whether he will be seen.
  if (status === "incoming") return <span className="caption">{callTypeLabel(type)}</span>;
  return <span className="caption">{status === "outgoing" ? "Звоним..." : "Подключение..."}</span>;
}
