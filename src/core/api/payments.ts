import { listOf } from "../recordFields";
import type { AuthUser, PaymentRecord } from "../records";
import { apiClient } from "./apiClient";
import { purchaseFrom } from "./purchaseFrom";

export interface WalletTopup {
  /** The page where the browser goes to pay. */
  payUrl: string;
  orderId: string;
}

/** Whole roubles. */
export async function createWalletTopup(amount: number): Promise<WalletTopup | null> {
  return (await apiClient.post<WalletTopup | null>("/payments/wallet/topup", { amount })).data;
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

/** The account is meant as its owner sees it when he buys. */
export async function purchaseSubscription(
  order: SubscriptionOrder,
  { walletBalance, coinsBalance, subscriptionPremiumUntil, subscriptionProUntil }: AuthUser,
): Promise<{ coinsGranted: number }> {
  // When staff take a plan back, its Coins stay: only they tell that it was bought before.
  const state = [walletBalance, coinsBalance, subscriptionPremiumUntil, subscriptionProUntil];
  const start = purchaseFrom(order.plan, order.period, ...state);
  const path = "/payments/wallet/subscribe";
  return (await apiClient.post<{ coinsGranted: number }>(path, order, start)).data;
}
