/*
 * Draws one pending invitation with its guild, its sender and the two answers. It keeps no state:
 * presses go to the caller through `pressOnce`, and the caller says through `busy` that an answer
 * is under way.
 */
import type { PendingGuildInvite } from "../core/records";
import { GuildAvatar } from "../ui/GuildAvatar";
import { OfficialBadge } from "../ui/OfficialBadge";
import { pressOnce } from "../ui/pressOnce";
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
  // An empty guild name is drawn as «Сервер». On the second button `aria-busy` must follow the
  // spread, since the later prop wins: that button is never marked busy, whatever `pressOnce`
  // gives it.
  return (
    <li className="invite-card">
      <GuildAvatar guild={{ name: guild.name, image: guild.image, avatar: guild.avatar }} />
      <div className="row-text">
        <span className="server-card-name">
          <b className="truncate" dir="auto">
            {guild.name || "Сервер"}
          </b>
          {guild.isOfficial && <OfficialBadge className="small" />}
        </span>
        <span className="caption invite-card-sender">
          Приглашение от <UserName user={fromUser} />
        </span>
        <p>{shortDescription(guild.description)}</p>
      </div>
      <div className="invite-card-answers">
        {/* The next invitation takes the place of an answered one. */}
        <button type="button" className="btn" {...pressOnce(onAccept, busy)}>
          Принять
        </button>
        <button
          type="button"
          className="btn-ghost"
          {...pressOnce(onReject, busy)}
          aria-busy={false}
        >
          Отклонить
        </button>
      </div>
    </li>
  );
}
