import type { PendingGuildInvite } from "../core/records";
import { GuildAvatar } from "../ui/GuildAvatar";
import { OfficialBadge } from "../ui/OfficialBadge";
import { UserName } from "../ui/people/UserName";
import { shortDescription } from "./shortDescription";

interface Props {
  invite: PendingGuildInvite;
  /** It is being answered. */
  busy: boolean;
  onAccept: () => void;
  onReject: () => void;
}

/** A friend wants the user in a guild. */
export function InviteCard({ invite: { guild, fromUser }, busy, onAccept, onReject }: Props) {
  // Not disabled while busy: the keyboard stays where it is.
  const waiting = { type: "button", "aria-disabled": busy || undefined } as const;
  return (
    <li className="invite-card">
      <GuildAvatar guild={{ name: guild.name, image: guild.image, avatar: guild.avatar }} />
      <div className="row-text">
        <span className="server-card-name">
          <b className="truncate">{guild.name || "Сервер"}</b>
          {guild.isOfficial && <OfficialBadge className="small" />}
        </span>
        <span className="caption invite-card-sender">
          Приглашение от <UserName user={fromUser} />
        </span>
        <p>{shortDescription(guild.description)}</p>
      </div>
      <div className="invite-card-answers">
        <button {...waiting} className="btn" onClick={onAccept}>
          Принять
        </button>
        <button {...waiting} className="btn-ghost" onClick={onReject}>
          Отклонить
        </button>
      </div>
    </li>
  );
}
