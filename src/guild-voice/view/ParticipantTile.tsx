import { memo } from "react";
import type { CSSProperties } from "react";
import { Avatar } from "../../ui/Avatar";
import type { ParticipantEntry } from "../../voice/stage/participantEntry";
import { pictureClass } from "../../voice/stage/pictureClass";
import { StreamVideo } from "../../voice/stage/StreamVideo";
import { useRoomState, useVoiceRoom } from "../room/voiceRoomContext";
import { FullscreenButton } from "./FullscreenButton";
import { MemberBadges } from "./MemberBadges";
import "../../voice/stage/callStage.css";
import "./ParticipantTile.css";

/** One member in his place: his picture, else his face. */
export const ParticipantTile = memo(function ParticipantTile({
  entry,
}: {
  entry: ParticipantEntry;
}) {
  const { id, name, stream, isScreenStream, isLocal, isRinging } = entry;
  const { view } = useVoiceRoom();
  const isSpeaking = useRoomState(({ speakingIds }) => speakingIds.has(id));
  const picture = entry.hasVideo ? stream : null;
  const isScreen = isScreenStream && picture !== null;
  const marks = [
    "voice-tile",
    isScreen && "is-screen",
    isSpeaking && "is-speaking",
    isRinging && !isSpeaking && "is-ringing",
  ];
  return (
    // oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions
    <li
      className={marks.filter(Boolean).join(" ")}
      title={isScreen ? name : undefined}
      // From the keyboard the menu key opens the member's menu, as the right button does.
      tabIndex={isLocal ? undefined : 0}
      onContextMenu={(event) =>
        view.openUserMenu(event, entry, isScreenStream ? "screen" : "voice")
      }
    >
      {/* Also behind a picture, which is see-through until it arrives. */}
      <MemberFace entry={entry} />
      {picture && <StreamVideo stream={picture} className={pictureClass(entry)} />}
      <MemberBadges entry={entry} />
      {!isScreen && (
        <span className="voice-tile-name truncate" dir="auto">
          {name}
        </span>
      )}
      {picture && <FullscreenButton entry={entry} />}
    </li>
  );
});

/** Who shows no picture: his avatar in its own light, or the first letters of his name. */
function MemberFace({ entry: { id, initials, avatarUrl } }: { entry: ParticipantEntry }) {
  // Neighbouring ids get colours far apart.
  const style = { "--member-hue": Math.round((id * 137.5) % 360) } as CSSProperties;
  return (
    <span className="voice-face" style={style}>
      {avatarUrl && <img className="voice-face-light" src={avatarUrl} alt="" />}
      <Avatar image={avatarUrl} fallback={initials} />
    </span>
  );
}
