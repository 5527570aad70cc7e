/*
 * Shows closable banners on the store page: one for a payment that sent the user back with a
 * status in the address, others for the last plan purchases. The first lives in the query string,
 * the others in the purchases store, so closing means clearing the one or the other.
 */
import { X } from "lucide-react";
import { useEffect } from "react";
import { useSearchParams } from "react-router";
import { useStore } from "zustand";
import type { StoreApi } from "zustand";
import { IconButton } from "../ui/IconButton";
import type { PlanPurchases } from "./planPurchases";

interface ReturnProps {
  takeReturn: (status: string | null) => void;
}

/** How a payment ended, for who comes back from the provider's page. */
export function PaymentReturn({ takeReturn }: ReturnProps) {
  const [query, setQuery] = useSearchParams();
  const status = query.get("status");
  const order = query.get("order");
  // Stands before the early return because hooks must run on every render. A takeReturn that
  // changed with each render would report the same status again.
  useEffect(() => takeReturn(status), [takeReturn, status]);
  if (status === null) return null;
  const isPaid = status === "success";
  const text = isPaid
    ? `Платеж успешно выполнен${order ? ` · Заказ ${order}` : ""}. Баланс обновится в течение минуты.`
    : "Платеж отменён или не завершен. Попробуйте снова.";
  // Drops the order along with the status, and replaces the history entry so that "Back" doesn't
  // bring the banner up again.
  return <Banner text={text} isGood={isPaid} onClose={() => setQuery({}, { replace: true })} />;
}

export function PurchaseNotice({ purchases }: { purchases: StoreApi<PlanPurchases> }) {
  // Both can be set when two plans were bought side by side; closing either banner clears both.
  const { error, message, closeNotice } = useStore(purchases);
  return (
    <>
      {message && <Banner text={message} isGood onClose={closeNotice} />}
      {error && <Banner text={error} isGood={false} onClose={closeNotice} />}
    </>
  );
}

interface BannerProps {
  text: string;
  isGood: boolean;
  onClose: () => void;
}

function Banner({ text, isGood, onClose }: BannerProps) {
  return (
    <div
      className={`store-banner ${isGood ? "is-good" : "is-bad"}`}
      role={isGood ? "status" : "alert"}
    >
      <p className="grow">{text}</p>
      <IconButton icon={X} label="Закрыть" onClick={onClose} />
    </div>
  );
}
