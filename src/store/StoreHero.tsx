/*
 * Draws the head of the store: a buy button for each plan, a few highlights, and the wallet's
 * balance with a top-up button. The offer passes through unchanged to both buy buttons, which take
 * their words from planWordsOf and buy for the period chosen elsewhere on the page. The balance is
 * not in the offer but is read from the session.
 */
import { Crown, Rocket, Sparkles } from "lucide-react";
import type { ReactNode } from "react";
import { formatRoubles } from "../core/amounts";
import { useAuth } from "../core/session/AuthProvider";
import { pressOnce } from "../ui/pressOnce";
import { planWordsOf } from "./planOffer";
import type { Offer } from "./planOffer";
import type { Plan } from "./plans";
import rabbitStoreImage from "./rabbit.svg";

/**
 * The top-up stays apart from the offer, which is spread whole onto the buy buttons.
 */
interface Props extends Offer {
  onTopup: () => void;
}

export function StoreHero({ onTopup, ...offer }: Props) {
  return (
    <section className="panel store-hero">
      <div className="store-hero-words">
        <p className="store-hero-badge">
          <Crown aria-hidden size={18} strokeWidth={1.75} />
          Магазин Velmora
        </p>
        <h1>Подними уровень общения на максимум</h1>
        <p className="muted">
          Premium и PRO открывают голосовые возможности без ограничений, расширенные настройки и
          статус, который видно всем. Каждый оплаченный месяц дает Coins для прокачки серверов.
        </p>
        <div className="store-hero-calls">
          <CallButton plan="premium" className="btn-ghost" {...offer} />
          <CallButton plan="pro" className="btn" {...offer} />
        </div>
        <ul className="store-highlights">
          <Highlight title="Без лимитов" text="Голосовые сообщения любой длины">
            <Sparkles aria-hidden size={20} strokeWidth={1.75} />
          </Highlight>
          <Highlight title="PRO‑сообщества" text="Создавай и прокачивай свой сервер">
            <Rocket aria-hidden size={20} strokeWidth={1.75} />
          </Highlight>
          <Highlight
            title="Кролик Velmora"
            text="Фирменный маскот теперь в магазине и на карточках улучшений."
          >
            <img src={rabbitStoreImage} alt="Кролик Velmora" />
          </Highlight>
        </ul>
      </div>
      <Art onTopup={onTopup} />
    </section>
  );
}

/**
 * Starts the same purchase as the plan's card, for the same period. Both read isBuying of the
 * plan, so a press on either marks the two as running; here the words stay as they are meanwhile.
 */
function CallButton({ plan, className, ...offer }: Offer & { plan: Plan; className: string }) {
  const { call, isClosed } = planWordsOf(plan, offer.active);
  const isBuying = offer.isBuying[plan];
  return (
    <button
      type="button"
      className={className}
      disabled={isClosed}
      {...pressOnce(() => void offer.onBuy(plan, offer.period), isBuying)}
    >
      {call}
    </button>
  );
}

interface HighlightProps {
  title: string;
  text: string;
  /** The picture. */
  children: ReactNode;
}

/**
 * The tile takes an icon or an image alike, so the caller decides whether the picture is hidden
 * from screen readers or has a name.
 */
function Highlight({ title, text, children }: HighlightProps) {
  return (
    <li>
      <span className="tile store-highlight-mark">{children}</span>
      <span>
        <b>{title}</b>
        <span className="caption">{text}</span>
      </span>
    </li>
  );
}

/**
 * The orbs are hidden and the rabbit has an empty alt, so a screen reader goes straight to the
 * balance.
 */
function Art({ onTopup }: { onTopup: () => void }) {
  // Without a user this is undefined, and formatRoubles gets it as it is.
  const balance = useAuth((auth) => auth.user?.walletBalance);
  return (
    <div className="store-art">
      <span className="store-orb" aria-hidden />
      <span className="store-orb" aria-hidden />
      <span className="store-orb" aria-hidden />
      <img src={rabbitStoreImage} alt="" className="store-art-rabbit" />
      <div className="store-balance">
        <p className="caption">Баланс</p>
        <p className="store-sum">{formatRoubles(balance)}</p>
        <button type="button" className="btn btn-small" onClick={onTopup}>
          Пополнить
        </button>
      </div>
    </div>
  );
}
