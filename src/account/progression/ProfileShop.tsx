/*
 * Offers the sets found in the progression snapshot, each with a preview, a price and one button.
 * What can be bought comes in through progression, while purchases, their errors and the running
 * requests live in the sets store, which the parent passes in. A press goes from SetButton to that
 * store's buy or wear; the result comes back as new props or as the error under the list.
 */
import { Coins } from "lucide-react";
import { useEffect } from "react";
import { useStore } from "zustand";
import type { StoreApi } from "zustand";
import { formatAmount } from "../../core/amounts";
import type { ProgressionSnapshot } from "../../core/records";
import { pressOnce } from "../../ui/pressOnce";
import { SettingsCard } from "../../ui/settings/SettingsCard";
import { ErrorText } from "../../ui/states/ErrorText";
import { setsOf } from "./profileSets";
import type { ProfileSet, ProfileSets } from "./profileSets";
import { SetPreview } from "./SetPreview";
import "./ProfileShop.css";

interface Props {
  progression: ProgressionSnapshot;
  sets: StoreApi<ProfileSets>;
}

/** Looks for the own profile, bought with Coins. */
export function ProfileShop({ progression, sets }: Props) {
  // Subscribes to the whole store, so this list renders again at each change in it, not just when
  // the error or refreshing does.
  const { error, refreshing, refresh } = useStore(sets);
  // Derived anew on each render from the snapshot, so there is no second copy of owned and active
  // to keep in step.
  const items = setsOf(progression);
  // The store outlives this view, and what it says of the last purchase should not.
  useEffect(() => () => sets.setState({ error: null }), [sets]);
  return (
    <SettingsCard
      title="Магазин профиля"
      note="Покупайте косметические наборы за COINS и активируйте их только для своего профиля."
    >
      {items.length > 0 ? (
        <ul className="account-sets">
          {items.map((item) => (
            <SetCard key={item.itemKey} item={item} sets={sets} />
          ))}
        </ul>
      ) : (
        <p className="muted">
          В магазине пока нет доступных наборов. Новые оформления добавим отдельно.
        </p>
      )}
      <div className="account-actions">
        <button
          type="button"
          className="btn-ghost"
          {...pressOnce(() => void refresh(), refreshing)}
        >
          Обновить данные прогрессии
        </button>
        <ErrorText>{error}</ErrorText>
      </div>
    </SettingsCard>
  );
}

/**
 * The pill appears for owned sets only, so active has no effect on it for a set that isn't owned.
 */
function SetCard({ item, sets }: { item: ProfileSet; sets: Props["sets"] }) {
  const { effectKey, name, description, priceCoins, owned, active } = item;
  return (
    <li className="raised account-set">
      <SetPreview effectKey={effectKey} />
      <div className="account-set-title">
        <h4 className="grow">{name}</h4>
        <span className="account-price tabular">
          <Coins aria-hidden size={18} strokeWidth={1.75} />
          {formatAmount(priceCoins)}
        </span>
        {owned && (
          <span className={`account-pill ${active ? "is-good" : ""}`}>
            {active ? "Активен" : "Куплено"}
          </span>
        )}
      </div>
      <p className="muted">{description}</p>
      <SetButton item={item} sets={sets} />
    </li>
  );
}

/**
 * One button covers three cases: a set not owned is bought, an owned one is put on, and an active
 * one is taken off through wear(item, false).
 */
function SetButton({ item, sets }: { item: ProfileSet; sets: Props["sets"] }) {
  // Selects a boolean for this key alone: a purchase of "orbit" keeps the button of "ember" free.
  const isBusy = useStore(sets, ({ running }) => running.has(item.itemKey));
  // Read without subscribing, since the actions are only needed for the press.
  const { buy, wear } = sets.getState();
  const { owned, active } = item;
  const ownedWords = active ? "Отключить эффект" : "Активировать эффект";
  return (
    <button
      type="button"
      className={active ? "btn-ghost" : "btn"}
      {...pressOnce(() => void (owned ? wear(item, !active) : buy(item)), isBusy)}
    >
      {owned ? ownedWords : "Купить набор"}
    </button>
  );
}
