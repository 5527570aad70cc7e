import { storedRecord } from "../core/storedPreference";

/** A payment that was begun: the money has arrived once the wallet holds more than it did then. */
export interface PendingTopup {
  readonly orderId: string | null;
  /** Roubles. */
  readonly balance: number | null;
  readonly startedAt: number;
}

export const pendingTopup = storedRecord<PendingTopup | null>({
  key: "wallet.pendingTopup",
  parse: (record) => (typeof record === "object" ? (record as PendingTopup | null) : null),
});

/** A comma counts as the decimal point; NaN for what is no number. */
export function parseAmount(typed: string): number {
  return Number(typed.replace(/\s+/g, "").replace(",", "."));
}

export function findAmountFault(amount: number): string | null {
  if (!Number.isFinite(amount) || amount <= 0) return "Введите корректную сумму.";
  return Number.isInteger(amount) ? null : "Сумма должна быть целым числом.";
}
