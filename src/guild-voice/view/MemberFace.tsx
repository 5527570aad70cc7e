import type { CSSProperties } from "react";
import { Avatar } from "../../ui/Avatar";
import type { ParticipantEntry } from "../../voice/stage/participantEntry";

/** Who shows no picture: his avatar in its own light, or the first letters of his name. */
export function MemberFace({ entry: { id, initials, avatarUrl } }: { entry: ParticipantEntry }) {
  // Neighbouring ids get colours far apart.
  const style = { "--member-hue": Math.round((id * 137.5) % 360) } as CSSProperties;
  return (
    <span className="voice-face" style={style}>
      {avatarUrl && <img className="voice-face-light" src={avatarUrl} alt="" />}
      <Avatar image={avatarUrl} fallback={initials} />
    </span>
  );
}
