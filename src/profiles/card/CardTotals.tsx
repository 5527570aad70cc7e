/*
 * Shows a person's counts and level on the profile card. Two sources meet here: the totals that
 * are loaded separately, and the person's record, which fills in where a total is null. The counts
 * pass through amountOf, which turns them into text or a dash, while the level figures come from
 * describeExperience. An error in loading the totals is shown below them and does not hide the
 * rest.
 */
import { formatAmount } from "../../core/amounts";
import { describeExperience } from "../../core/people/experience";
import type { UserProfile } from "../../core/records";
import { LevelRing } from "../../ui/people/LevelRing";
import { ErrorText } from "../../ui/states/ErrorText";
import type { ProfileState } from "../profileStore";

interface Props {
  person: Partial<UserProfile>;
  totals: ProfileState["totals"];
}

/** How many friends, guilds, Coins and points the person has. */
export function CardTotals({ person, totals }: Props) {
  // Level and percent feed the ring; what remains in experience is the points and the progress
  // towards the next level.
  const { level, percent, ...experience } = describeExperience(person.experiencePoints);
  // While the totals load, an ellipsis stands even if the record has a number. Afterwards a loaded
  // 0 is kept, since ?? passes over only null and undefined: total 0 with known 5 shows 0, total
  // null with known 5 shows 5.
  const counted = (total: number | null, known: number | null | undefined): string =>
    totals.busy ? "…" : amountOf(total ?? known);
  return (
    <section className="profile-card-totals">
      <dl>
        <Total name="Друзья" value={counted(totals.friends, person.friendsCount)} />
        <Total name="Сервера" value={counted(totals.guilds, person.serversCount)} />
        <Total name="Coins" value={amountOf(person.coinsBalance)} />
        <Total name="Уровень" value={String(level)} />
      </dl>
      <div className="profile-card-level">
        <LevelRing level={level} percent={percent} label={`Level ${level}`} />
        <div className="grow">
          <p className="caption">Level &amp; XP</p>
          <b className="section-title">{percent}%</b>
        </div>
        <div className="caption tabular">
          <p>{experience.points} XP</p>
          <p>
            {experience.inLevel} / {experience.required}
          </p>
          <p>До следующего уровня: {experience.toNext}</p>
        </div>
      </div>
      <ErrorText>{totals.error}</ErrorText>
    </section>
  );
}

function Total({ name, value }: { name: string; value: string }) {
  return (
    <div>
      <dt className="caption">{name}</dt>
      <dd>{value}</dd>
    </div>
  );
}

/** A dash for what is not known. */
function amountOf(value: number | string | null | undefined): string {
  // Null and the empty string are caught first, because Number would turn both into 0 and an
  // unknown amount would look like none.
  const amount = value === null || value === undefined || value === "" ? NaN : Number(value);
  // Fractions are cut and negatives raised to zero: "12.7" is formatted as 12 and -3 as 0, while
  // "abc" gives NaN and so the dash.
  return Number.isFinite(amount) ? formatAmount(Math.max(0, Math.floor(amount))) : "—";
}
