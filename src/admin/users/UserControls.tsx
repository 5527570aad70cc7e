/*
 * Gives staff the actions on one user: blocking, subscription and partner flags, coins and the
 * beta award. What is typed and what is under way both live in the shared users store under the
 * user's id, and the components here read slices of it and call its actions. Only the question
 * about a repeated gift is local state. It is asked when an earlier gift of coins is marked as
 * doubtful, because giving again might pay twice.
 */
import { useState } from "react";
import { formatAmount } from "../../core/amounts";
import type { AdminUser } from "../../core/records";
import { useSlice } from "../../core/useSlice";
import { ConfirmDialog } from "../../ui/ConfirmDialog";
import { numberAsTyped } from "../../ui/forms/numberAsTyped";
import { useFittedText } from "../../ui/forms/useFittedText";
import { isRepeated } from "../../ui/pressGuard";
import { pressOnce } from "../../ui/pressOnce";
import { useAdminPanel } from "../panel/adminPanelContext";
import { BareChoice } from "../panel/BareChoice";
import { BLOCK_DURATIONS, isBlocked } from "./blocks";
import { coinsAmount, holdsBeta } from "./userChanges";
import { inputsOf } from "./usersStore";

/**
 * Each key names both the field of the user that is shown and the field sent to `setFlags`, so it
 * must match in both places.
 */
const FLAGS = [
  { key: "subscriptionPremium", label: "Premium" },
  { key: "subscriptionPro", label: "Pro" },
  { key: "isPartner", label: "Партнер" },
] as const;

/** What staff can do to a user. */
export function UserControls({ user }: { user: AdminUser }) {
  return (
    <div className="admin-user-controls">
      <BlockControls user={user} />
      <FlagControls user={user} />
      <Gifts user={user} />
    </div>
  );
}

function BlockControls({ user }: { user: AdminUser }) {
  const { users } = useAdminPanel();
  // The drafts are kept in the store for each user, so unmounting this card does not in itself
  // lose a half-written reason.
  const { duration, reason } = useSlice(users, (state) => inputsOf(state, user.id));
  // The running keys join an action and a user id, as in "block 7". They have to match what the
  // store adds, and keeping them apart lets one action be busy while the others stay free.
  const busy = useSlice(users, ({ running }) => running.has(`block ${user.id}`));
  const { setInputs, toggleBlock } = users.getState();
  const blocked = isBlocked(user);
  // A blocked user gets no choice of duration, since the button then lifts the block. The reason
  // field stays in both cases.
  return (
    <div className="admin-line">
      <input
        className="admin-line-field"
        placeholder="Причина блокировки"
        aria-label="Причина блокировки"
        value={reason}
        onChange={({ target }) => setInputs(user.id, { reason: target.value })}
      />
      {!blocked && (
        <BareChoice
          label="Срок блокировки"
          options={BLOCK_DURATIONS}
          chosen={duration}
          onChoose={(chosen) => setInputs(user.id, { duration: chosen })}
        />
      )}
      <button
        type="button"
        className={blocked ? "btn-ghost" : "btn-danger"}
        {...pressOnce(() => void toggleBlock(user), busy)}
      >
        {blocked ? "Снять блок" : "Заблокировать"}
      </button>
    </div>
  );
}

function FlagControls({ user }: { user: AdminUser }) {
  const { users } = useAdminPanel();
  const busy = useSlice(users, ({ running }) => running.has(`flags ${user.id}`));
  // The boxes show the user's stored flags, not the click, so a tick lasts only once the user
  // record has changed. `aria-disabled` merely announces the busy state and does not stop a
  // change. One change sends one flag and leaves the others out.
  return (
    <div className="admin-line">
      {FLAGS.map(({ key, label }) => (
        <label key={key} className="field-check">
          <input
            type="checkbox"
            checked={Boolean(user[key])}
            aria-busy={busy}
            aria-disabled={busy || undefined}
            onChange={({ target }) => {
              // Off and on again would take the end from what somebody has paid for.
              if (!isRepeated()) void users.getState().setFlags(user.id, { [key]: target.checked });
            }}
          />
          {label}
        </label>
      ))}
    </div>
  );
}

function Gifts({ user }: { user: AdminUser }) {
  const { users } = useAdminPanel();
  const { coins } = useSlice(users, (state) => inputsOf(state, user.id));
  const givesCoins = useSlice(users, ({ running }) => running.has(`coins ${user.id}`));
  const awards = useSlice(users, ({ running }) => running.has(`beta ${user.id}`));
  // Marks a user whose last gift of coins got no answer, so that it is unknown whether the coins
  // arrived.
  const isDoubtful = useSlice(users, ({ doubtfulGifts }) => doubtfulGifts.has(user.id));
  const [isAsked, setAsked] = useState(false);
  const { setInputs, addCoins, readAgain, awardBeta } = users.getState();
  const hasBeta = holdsBeta(user);
  const typedCoins = useFittedText({
    value: coins,
    fit: numberAsTyped,
    onText: (typed) => setInputs(user.id, { coins: typed }),
  });

  function give(): void {
    // The usual case gives at once, without a question.
    if (!isDoubtful) {
      void addCoins(user.id);
      return;
    }
    setAsked(true);
    // Fetches the user again so that the dialog can show a current balance, by which staff can
    // tell whether the first gift arrived. It is not awaited: the dialog opens right away and may
    // show the older balance until a new `user` comes in.
    void readAgain(user);
  }

  // A beta already held disables its button for good, while a running award only marks it busy and
  // changes its label. Coins can be given only when `coinsAmount` accepts the typed text.
  return (
    <div className="admin-line">
      <input
        className="admin-user-coins"
        inputMode="numeric"
        autoComplete="off"
        placeholder="Coins"
        aria-label="Coins"
        {...typedCoins}
      />
      <button
        type="button"
        className="btn-ghost"
        disabled={hasBeta}
        {...pressOnce(() => void awardBeta(user.id), awards)}
      >
        {awards ? "Выдача..." : hasBeta ? "Beta already awarded" : "Выдать Beta"}
      </button>
      <button
        type="button"
        className="btn-ghost"
        disabled={coinsAmount(coins) === null}
        {...pressOnce(give, givesCoins)}
      >
        Выдать Coins
      </button>
      {isAsked && (
        <ConfirmDialog
          title="Выдать Coins ещё раз?"
          action="Выдать Coins"
          isFinal={false}
          onConfirm={() => {
            // Closes the dialog before the gift starts, so the same question cannot be confirmed a
            // second time.
            setAsked(false);
            // Calls `addCoins` directly, because `give` would ask again for as long as the doubt
            // stands.
            void addCoins(user.id);
          }}
          onClose={() => setAsked(false)}
        >
          На прошлую выдачу сервис не ответил: возможно, Coins уже начислены. Баланс пользователя:{" "}
          {formatAmount(user.coinsBalance)} Coins.
        </ConfirmDialog>
      )}
    </div>
  );
}
