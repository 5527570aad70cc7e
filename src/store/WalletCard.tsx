/*
 * Shows the wallet's balance as the session has it, and leaves the top-up itself to the caller.
 */
import { Wallet } from "lucide-react";
import { formatRoubles } from "../core/amounts";
import { useAuth } from "../core/session/AuthProvider";
import walletStoreImage from "./wallet.svg";

/**
 * The section is named by a heading with a fixed id, which must be unique on the page.
 */
export function WalletCard({ onTopup }: { onTopup: () => void }) {
  // Undefined while there is no user.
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
