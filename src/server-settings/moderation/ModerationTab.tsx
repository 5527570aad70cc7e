/*
 * Shows the guild's bans with a search by name or reason and a button on each row that lifts the
 * ban. The list, the query and the running steps live in three stores of bans, and the tab only
 * subscribes to them and starts the readings. Seeing the list needs canModerateMembers, lifting
 * needs canBanMembers as well. Results of lifting appear below the card through StepOutcome.
 */
import { memo, useDeferredValue, useEffect, useMemo } from "react";
import { useStore } from "zustand";
import { formatExactTime } from "../../core/dates";
import { userImageOf } from "../../core/recordFields";
import type { GuildBan } from "../../core/records";
import { Avatar } from "../../ui/Avatar";
import { leaveFocusAround } from "../../ui/leaveFocusAround";
import { UserName } from "../../ui/people/UserName";
import { pressOnce } from "../../ui/pressOnce";
import { SearchField } from "../../ui/SearchField";
import { SettingsCard } from "../../ui/settings/SettingsCard";
import { ListState } from "../../ui/states/ListState";
import { RightsNote } from "../RightsNote";
import { useOpenGuild, useRights, useServerSettings } from "../serverSettings";
import { StepOutcome } from "../StepOutcome";
import { findBans } from "./banList";
import "./moderation.css";

/** Whom the guild keeps out. Bans are made in the list of members. */
export function ModerationTab() {
  const { bans } = useServerSettings();
  const canModerate = useRights((rights) => rights.canModerateMembers);
  const canBan = useRights((rights) => rights.canBanMembers);
  const { value, loading, error, load } = useStore(bans.list);
  // Whoever is banned leaves the members.
  const members = useOpenGuild((guild) => guild.members);
  // The members are not used inside the effect. They are a dependency so that a new members array,
  // such as after a ban, reads the bans again.
  useEffect(() => {
    if (canModerate) void load();
  }, [canModerate, load, members]);
  const query = useStore(bans.search, (search) => search.query);
  // The field follows the typing at once, and the filtered rows may come a moment later.
  const wanted = useDeferredValue(query);
  const found = useMemo(() => findBans(value, wanted), [value, wanted]);
  return (
    <>
      <SettingsCard title="Модерация" note="Бан-лист">
        <div className="field">
          <span aria-hidden>Поиск по никнейму или причине</span>
          <SearchField
            label="Поиск по никнейму или причине"
            placeholder="Например: Ostrivel"
            disabled={!canModerate}
            value={query}
            onSearch={(text) => bans.search.setState({ query: text })}
          />
        </div>
        <ListState
          forbidden={!canModerate && "У вас нет прав на модерацию участников."}
          loading={loading}
          error={error}
          onRetry={() => void load()}
          isEmpty={found.length === 0}
          empty="Бан-лист пуст."
        >
          {!canBan && <RightsNote>Недостаточно прав для снятия бана.</RightsNote>}
          <ul className="server-bans" tabIndex={-1}>
            {found.map((ban) => (
              <BanRow key={ban.id} ban={ban} />
            ))}
          </ul>
        </ListState>
      </SettingsCard>
      <StepOutcome steps={bans.steps} />
    </>
  );
}

/**
 * The memo pays off while searching, because findBans passes on the same ban objects: a row that
 * stays in the result is not drawn again. Rights and busyness reach the row through its own
 * subscriptions.
 */
const BanRow = memo(function BanRow({ ban }: { ban: GuildBan }) {
  // Any of the three may be missing. Without a reason the row says so, an end that formats to
  // nothing reads as a ban for ever, and without a user's id the button is disabled because unban
  // has nobody to name.
  const { user, reason, expiresAt } = ban;
  const { bans } = useServerSettings();
  const canBan = useRights((rights) => rights.canBanMembers);
  // Has to match the key that unban runs under, which is built from the user's id and not the
  // ban's. Only the row being lifted is busy.
  const isBusy = useStore(bans.steps, ({ running }) => running.has(`unban ${user?.id}`));
  return (
    <li ref={leaveFocusAround} className="server-ban">
      <Avatar image={user && userImageOf(user)} name={user?.username} fallback="U" />
      <div className="grow">
        <UserName user={user} className="row-title" />
        <p>Причина: {reason || "не указана"}</p>
        <p className="caption tabular">Срок: {formatExactTime(expiresAt) || "Навсегда"}</p>
      </div>
      <button
        type="button"
        className="btn-ghost btn-small"
        disabled={!canBan || !user?.id}
        {...pressOnce(() => void bans.unban(user.id), isBusy)}
      >
        Снять бан
      </button>
    </li>
  );
});
