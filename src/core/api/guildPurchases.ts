import type { AuthUser, Frame, Guild, GuildStoreState, Id } from "../records";
import { apiClient } from "./apiClient";
import { purchaseFrom } from "./purchaseFrom";

export async function getGuildStore(guildId: Id): Promise<GuildStoreState> {
  return (await apiClient.get<GuildStoreState>(`/guilds/${guildId}/store`)).data;
}

export interface GuildPurchase {
  /** The changed fields. */
  guild?: Partial<Guild> | null;
  spent: number;
}

/** `held` is what the guild has of it, and grows with each purchase. */
export async function purchaseGuildStoreItem(
  guildId: Id,
  item: string,
  held: number,
): Promise<GuildPurchase> {
  const path = `/guilds/${guildId}/store/purchase`;
  return (await apiClient.post<GuildPurchase>(path, { item }, purchaseFrom(item, held))).data;
}

export interface GuildDonation {
  /** The changed fields. */
  guild?: Partial<Guild> | null;
  donated?: number | null;
}

/** Whole Coins of the user, above 0. */
export async function donateCoinsToGuild(guildId: Id, amount: number): Promise<GuildDonation> {
  return (await apiClient.post<GuildDonation>(`/guilds/${guildId}/store/donate`, { amount })).data;
}

/** Null takes the frame off. */
export async function setGuildAvatarFrame(
  guildId: Id,
  frameKey: Frame | null = null,
): Promise<Partial<Guild>> {
  return (await apiClient.post<Partial<Guild>>(`/guilds/${guildId}/store/frame`, { frameKey }))
    .data;
}

export type UpgradedGuild = Guild & {
  proActionMode?: "account" | "coins" | null;
  proActionCost?: number | null;
};

/** What the guild has, and what its owner's account could give it. */
export async function upgradeGuildToPro(
  guildId: Id,
  guild: Guild | null,
  owner: AuthUser | null,
): Promise<UpgradedGuild> {
  const start = purchaseFrom(
    guild?.isPro,
    guild?.proExpiresAt,
    owner?.subscriptionPro,
    owner?.subscriptionProUntil,
  );
  return (await apiClient.post<UpgradedGuild>(`/guilds/${guildId}/pro`, undefined, start)).data;
}
