/*
 * Draws the button that buys one item of the shop. Whether it can be pressed comes from the
 * owner's right, the state of the offers and the two flags handed in, while the set of running
 * steps in the shop's store tells whether this purchase is under way.
 */
import { useStore } from "zustand";
import { pressOnce } from "../../ui/pressOnce";
import { useRights, useServerSettings } from "../serverSettings";

interface Props {
  item: string;
  name: string;
  isHeld?: boolean;
  /** It can't be bought now. */
  isClosed?: boolean;
}

export function BuyButton({ item, name, isHeld = false, isClosed = false }: Props) {
  const { shop } = useServerSettings();
  // Purchases are looked up by their item, so only buttons with the same item show this one as
  // running.
  const isBuying = useStore(shop.steps, ({ running }) => running.has(item));
  // A reload with earlier offers still in place doesn't count as opening, so the button isn't
  // disabled by it.
  const isOwner = useRights((rights) => rights.isOwner);
  // Prices are the service's: nothing is sold before they are known.
  const isOpening = useStore(shop.offers, ({ value, loading }) => loading && value === null);
  // Being held wins over being closed: at a voice limit of 20 the +10 product is both, and reads
  // "Куплено".
  const idleWord = isHeld ? "Куплено" : isClosed ? "Недоступно" : "Купить";
  const word = isBuying ? "Покупка..." : idleWord;
  return (
    <button
      type="button"
      className={`${isHeld ? "btn-ghost" : "btn"} btn-small`}
      aria-label={`${word}: ${name}`}
      disabled={!isOwner || isHeld || isClosed || isOpening}
      {...pressOnce(() => void shop.buy(item), isBuying)}
    >
      {word}
    </button>
  );
}
