/*
 * Puts the store together and owns what its parts share: the chosen period, the top-up store and
 * the offer built from the session's plans and purchases. The hero and the cards get the same
 * offer, so a new period changes all their purchases at once. Any of the top-up buttons opens the
 * one dialog, which is mounted while the top-up store says it is open.
 */
import { Wallet } from "lucide-react";
import { useContext, useEffect, useLayoutEffect, useState } from "react";
import { useStore } from "zustand";
import { formatRoubles } from "../core/amounts";
import { AuthContext, useAuth } from "../core/session/AuthProvider";
import { Benefits } from "./Benefits";
import { PeriodChooser } from "./PeriodChooser";
import { PlanCard } from "./PlanCard";
import { activePlansOf, planPurchasesOf } from "./planPurchases";
import type { Period } from "./plans";
import { StoreHero } from "./StoreHero";
import { PaymentReturn, PurchaseNotice } from "./StoreNotices";
import { createTopup } from "./topup";
import { TopupDialog } from "./TopupDialog";
import walletStoreImage from "./wallet.svg";
import "./store.css";

/** Money into the wallet, and Premium and PRO out of it. */
export default function StorePage() {
  // The page must stand inside the session's provider: the mark quiets the type checker and checks
  // nothing at run time.
  const session = useContext(AuthContext)!;
  const purchases = planPurchasesOf(session);
  const { isBuying, buy } = useStore(purchases);
  // Made once per mount; a new store on each render would lose the typed amount and the payment
  // under way.
  const [topup] = useState(() => createTopup({ session }));
  const isTopupOpen = useStore(topup, ({ isOpen }) => isOpen);
  const [period, setPeriod] = useState<Period>(1);
  const active = useAuth(({ user }) => activePlansOf(user));
  // The function that start returns becomes the cleanup. Layout effects run before ordinary ones,
  // so the waiting is set up before PaymentReturn reports its status.
  useLayoutEffect(() => topup.getState().start(), [topup]);
  // A purchase outlives the page, and what was said of the last one should not.
  useEffect(() => () => purchases.getState().closeNotice(), [purchases]);

  const offer = { period, active, isBuying, onBuy: buy };
  const { open } = topup.getState();
  return (
    <main className="page-shell store-page">
      <PaymentReturn takeReturn={topup.getState().takeReturn} />
      <PurchaseNotice purchases={purchases} />
      <StoreHero {...offer} onTopup={open} />
      <PeriodChooser period={period} onChoose={setPeriod} />
      <div className="store-cards">
        <WalletCard onTopup={open} />
        <PlanCard plan="premium" {...offer} />
        <PlanCard plan="pro" {...offer} />
      </div>
      <Benefits />
      {isTopupOpen && <TopupDialog topup={topup} />}
    </main>
  );
}

/**
 * The heading's id is fixed, so a page can hold one such card.
 */
function WalletCard({ onTopup }: { onTopup: () => void }) {
  const balance = useAuth((auth) => auth.user?.walletBalance);
  return (
    <section className="panel store-card is-wallet" aria-labelledby="store-wallet">
      <span className="tile store-card-mark">
        <Wallet aria-hidden size={24} strokeWidth={1.75} />
      </span>
      <h2 id="store-wallet">Кошелек</h2>
      <p className="muted">Баланс доступных средств.</p>
      <p className="store-sum">{formatRoubles(balance)}</p>
      <img src={walletStoreImage} alt="" className="store-wallet" />
      <button type="button" className="btn store-card-button" onClick={onTopup}>
        Пополнить
      </button>
    </section>
  );
}
