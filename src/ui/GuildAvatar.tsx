import { initialsOf } from "../core/api/textLimits";
import { guildImageOf } from "../core/recordFields";
import type { Guild } from "../core/records";
import { Avatar } from "./Avatar";
import "./GuildAvatar.css";

interface Props {
  guild: Partial<Guild> | null;
  alt?: string;
}

/** A guild's picture, or its first two letters, in the frame that the guild has bought. */
export function GuildAvatar({ guild, alt = "" }: Props) {
  const frame = (guild?.avatarFrame || guild?.storeActiveAvatarFrame || "").trim();
  return (
    <span className={`guild-avatar-frame ${frame && `is-${frame}`}`}>
      <Avatar
        className="is-guild"
        image={guild && guildImageOf(guild)}
        fallback={initialsOf(guild?.name, 2) || "SV"}
        alt={alt}
      />
    </span>
  );
}
