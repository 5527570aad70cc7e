import type { Frame, Guild, GuildStoreState, Id } from "../records";
import { apiClient } from "./apiClient";

export async function getGuildStore(guildId: Id): Promise<GuildStoreState> {
  return (await apiClient.get<GuildStoreState>(`/guilds/${guildId}/store`)).data;
}

export interface GuildPurchase {
  /** The changed fields. */
  guild?: Partial<Guild> | null;
  spent: number;
}

export async function purchaseGuildStoreItem(guildId: Id, item: string): Promise<GuildPurchase> {
  return (await apiClient.post<GuildPurchase>(`/guilds/${guildId}/store/purchase`, { item })).data;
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

export async function upgradeGuildToPro(guildId: Id): Promise<UpgradedGuild> {
  return (await apiClient.post<UpgradedGuild>(`/guilds/${guildId}/pro`)).data;
}
