/*
 * Adapts the shared participant chip to the guild room, passing it the room's state store and
 * opening the menu for screen or voice according to the entry.
 */
import { memo } from "react";
import { ParticipantChip } from "../../voice/stage/ParticipantChip";
import { useVoiceRoom } from "../room/voiceRoomContext";
import type { ParticipantEntry } from "../../voice/stage/participantEntry";

interface Props {
  entry: ParticipantEntry;
  /** His is the large picture. */
  isActive: boolean;
  /**
   * Should keep its identity between renders, since memo compares props shallowly.
   */
  onSelect: (entry: ParticipantEntry) => void;
}

/** A member beside a large picture. */
export const MemberChip = memo(function MemberChip({ entry, isActive, onSelect }: Props) {
  const { room, view } = useVoiceRoom();
  return (
    <ParticipantChip
      person={entry}
      state={room.state}
      isActive={isActive}
      onSelect={() => onSelect(entry)}
      onContextMenu={(event) =>
        view.openUserMenu(event, entry, entry.isScreenStream ? "screen" : "voice")
      }
    />
  );
});
