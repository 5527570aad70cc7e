/*
 * Presents one user to staff: who it is, whether a block applies, a table of facts, and the
 * controls that act on the account. Everything comes from the `user` passed in, and nothing is
 * loaded or kept here. Missing details are mostly replaced by a word or a zero, so their rows stay
 * in place.
 */
import { Ban } from "lucide-react";
import { formatUserAgent } from "../../core/people/deviceNames";
import { formatLastSeenLabel } from "../../core/people/lastSeen";
import { shownName } from "../../core/people/shownName";
import { formatDisplayName } from "../../core/people/userTag";
import { userImageOf } from "../../core/recordFields";
import type { AdminUser } from "../../core/records";
import { Avatar } from "../../ui/Avatar";
import { UserName } from "../../ui/people/UserName";
import { Facts } from "../panel/Facts";
import { describeBlock } from "./blocks";
import { UserControls } from "./UserControls";
import { holdsBeta } from "./userChanges";
import "./users.css";

export function UserCard({ user }: { user: AdminUser }) {
  const block = describeBlock(user);
  // The IP row is the exception: without an address the entry is a falsy value instead of a pair.
  // A missing balance reads as 0 coins.
  return (
    <article className="panel admin-card admin-user">
      <div className="grid gap-12">
        <header className="admin-card-head">
          <Avatar image={userImageOf(user)} name={user.username} fallback="U" />
          <div className="grow">
            <UserName user={user} />
            <p className="caption truncate">{user.email}</p>
          </div>
        </header>
        {block && (
          <p className="admin-user-block">
            <Ban aria-hidden size={16} strokeWidth={1.75} />
            {block}
          </p>
        )}
        <Facts
          facts={[
            user.ipAddress && ["IP", user.ipAddress],
            ["Устройство", formatUserAgent(user.lastLoginUserAgent)],
            ["Локация", formatLocation(user.lastLoginCity, user.lastLoginCountry)],
            ["Последний раз", formatLastSeenLabel(user.lastSeenAt, user.lastSeenVisibility)],
            ["Coins", (user.coinsBalance ?? 0).toLocaleString("ru-RU")],
            ["Beta achievement", holdsBeta(user) ? "awarded" : "not awarded"],
            ["Серверы", listed(user.guilds?.map(({ name }) => shownName(name)))],
            ["Друзья", listed(user.friends?.map(formatDisplayName))],
          ]}
        />
      </div>
      <UserControls user={user} />
    </article>
  );
}

function formatLocation(...places: (string | null | undefined)[]): string {
  // Null, undefined and empty places are dropped before joining, so "Paris" with no country gives
  // "Paris" without a stray comma.
  return places.filter(Boolean).join(", ") || "Неизвестно";
}

function listed(names: readonly string[] | null | undefined): string {
  // `||` covers two cases at once: no list at all, and an empty list, which joins to an empty
  // text. With `??` the second would leave the row blank.
  return names?.join(", ") || "нет";
}
