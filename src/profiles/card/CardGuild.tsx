/*
 * Draws the two guild sections of a profile card, roles and awards. Both are given their data
 * ready-made and load nothing themselves; the awards also take the state of their loading, so that
 * waiting, failure and an empty list look different.
 */
import type { AttemptState } from "../../core/api/attempt";
import { formatDate } from "../../core/dates";
import type { GuildAward, Role } from "../../core/records";
import { LoadingIndicator } from "../../ui/LoadingIndicator";
import { readableColor } from "../../ui/people/readableColor";
import { ErrorText } from "../../ui/states/ErrorText";

/** The person's roles in the guild that the card was opened from. */
export function CardRoles({ roles }: { roles: readonly Role[] }) {
  // A role without a colour gets no inline style and keeps that of the list; any other colour
  // passes through `readableColor` first.
  return (
    <section className="profile-card-part">
      <h3 className="group-title">Роли</h3>
      <ul className="profile-card-roles">
        {roles.map(({ id, name, color }) => (
          <li key={id} style={color ? { color: readableColor(color) } : undefined}>
            {name}
          </li>
        ))}
      </ul>
    </section>
  );
}

interface AwardsProps extends AttemptState {
  list: readonly GuildAward[];
  guildName: string | null;
}

/** What the person has achieved there. */
export function CardAwards({ list, guildName, busy, error }: AwardsProps) {
  // The note about having none waits until loading has ended without an error, since before that
  // an empty list proves nothing. Awards already in the list stay visible beside the indicator or
  // the error text.
  return (
    <section className="profile-card-part">
      <h3 className="group-title">Достижения сервера {guildName && `«${guildName}»`}</h3>
      {busy && <LoadingIndicator size="sm" />}
      {!busy && !error && list.length === 0 && (
        <p className="caption">Нет достижений на этом сервере.</p>
      )}
      {list.length > 0 && (
        <ul className="grid gap-8">
          {list.map((award) => (
            <Award key={award.id} {...award} />
          ))}
        </ul>
      )}
      <ErrorText>{error}</ErrorText>
    </section>
  );
}

function Award({ achievement, createdAt }: GuildAward) {
  // `||` is used for the colour, icon and description below, so empty strings get the defaults as
  // well as nulls. An award without a date simply has no `time` element.
  const { title, description, icon, color } = achievement;
  return (
    <li className="profile-card-award">
      <span aria-hidden style={{ background: color || "rgba(74, 216, 197, 0.2)" }}>
        {icon || "🏆"}
      </span>
      <span className="row-text">
        <b className="row-title">{title}</b>
        <span className="caption">{description || "Достижение получено."}</span>
      </span>
      {createdAt && (
        <time className="caption tabular" dateTime={createdAt}>
          {formatDate(createdAt)}
        </time>
      )}
    </li>
  );
}
