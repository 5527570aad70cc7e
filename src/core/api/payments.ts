import { listOf } from "../recordFields";
import type { PaymentRecord } from "../records";
import { apiClient } from "./apiClient";

export interface WalletTopup {
  /** The page where the browser goes to pay. */
  payUrl: string;
  orderId: string;
}

/** Whole roubles. */
export async function createWalletTopup(amount: number): Promise<WalletTopup> {
  return (await apiClient.post<WalletTopup>("/payments/wallet/topup", { amount })).data;
}

export interface PaymentHistory {
  items: PaymentRecord[];
  total: number;
}

export async function getPaymentHistory({
  limit = 20,
  offset = 0,
}: { limit?: number; offset?: number } = {}): Promise<PaymentHistory> {
  const params = { limit, offset };
  const { data } = await apiClient.get<Partial<PaymentHistory> | null>("/payments/history", {
    params,
  });
  return { items: listOf(data?.items), total: data?.total ?? 0 };
}

export interface SubscriptionOrder {
  plan: "premium" | "pro";
  /** Months. */
  period: 1 | 3 | 12;
}

export async function purchaseSubscription({
  plan,
  period,
}: SubscriptionOrder): Promise<{ coinsGranted: number }> {
  return (
    await apiClient.post<{ coinsGranted: number }>("/payments/wallet/subscribe", { plan, period })
  ).data;
}
