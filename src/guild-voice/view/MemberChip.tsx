import { memo } from "react";
import { ParticipantChip } from "../../voice/stage/ParticipantChip";
import { useRoomState, useVoiceRoom } from "../room/voiceRoomContext";
import { statusMarksOf } from "./participants";
import type { ParticipantEntry } from "./participants";

interface Props {
  entry: ParticipantEntry;
  /** His is the large picture. */
  isActive: boolean;
  onSelect: (entry: ParticipantEntry) => void;
}

/** A member beside a large picture. */
export const MemberChip = memo(function MemberChip({ entry, isActive, onSelect }: Props) {
  const { view } = useVoiceRoom();
  const isSpeaking = useRoomState(({ speakingIds }) => speakingIds.has(entry.id));
  const { isMuted, isDeafened } = useRoomState((room) => statusMarksOf(entry, room));
  return (
    <ParticipantChip
      person={entry}
      isActive={isActive}
      isSpeaking={isSpeaking}
      isMuted={isMuted}
      isDeafened={isDeafened}
      onSelect={() => onSelect(entry)}
      onContextMenu={(event) =>
        view.openUserMenu(event, entry, entry.isScreenStream ? "screen" : "voice")
      }
    />
  );
});
