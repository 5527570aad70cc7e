import { useState } from "react";
import type { CSSProperties } from "react";
import type { ParticipantEntry } from "./participants";

/** Who shows no picture: his avatar in its own light, or the first letters of his name. */
export function MemberFace({ entry }: { entry: ParticipantEntry }) {
  const { id, initials, avatarUrl } = entry;
  const [failedUrl, setFailedUrl] = useState("");
  const hasImage = avatarUrl !== "" && avatarUrl !== failedUrl;
  // Neighbouring ids get colours far apart.
  const style = { "--member-hue": Math.round((id * 137.5) % 360) } as CSSProperties;
  return (
    <span className="voice-face" style={style}>
      {hasImage && <img className="voice-face-light" src={avatarUrl} alt="" />}
      <span className="avatar">
        <span aria-hidden>{initials}</span>
        {hasImage && (
          <img
            className="voice-face-cover"
            src={avatarUrl}
            alt=""
            onError={() => setFailedUrl(avatarUrl)}
          />
        )}
      </span>
    </span>
  );
}
