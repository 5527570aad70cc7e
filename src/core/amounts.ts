/** Numbers as they are written here, in groups of three digits. What is missing counts as 0. */
export function formatAmount(amount: number | null | undefined): string {
  return (Number(amount) || 0).toLocaleString("ru-RU");
}

export const formatRoubles = (amount: number | null | undefined): string =>
  `${formatAmount(amount)} ₽`;

export const formatCoins = (amount: number | null | undefined): string =>
  `${formatAmount(amount)} Coins`;
