import type { AwardReply, BlockOrder, UserFlags } from "../../core/api/administration";
import type { AdminUser } from "../../core/records";

export const BETA_TESTER = "betaTester";

export function holdsBeta({ achievementKeys }: Pick<AdminUser, "achievementKeys">): boolean {
  return achievementKeys?.includes(BETA_TESTER) ?? false;
}

type Changes = Partial<AdminUser>;

/** What a reply changes in a user's card. What a reply leaves out stays as it was. */

export function changedFlags(reply: UserFlags): Changes {
  const { subscriptionPremium, subscriptionPro, isPartner } = reply;
  return present({ subscriptionPremium, subscriptionPro, isPartner });
}

export function changedBalance(reply: Changes | null | undefined): Changes {
  return present({
    coinsBalance: reply?.coinsBalance,
    experiencePoints: reply?.experiencePoints,
  });
}

export function changedByAward(reply: AwardReply | null): Changes {
  const { achievements, summary } = reply?.progression ?? {};
  const keys = achievements?.filter(({ unlocked }) => unlocked).map(({ key }) => key) ?? [];
  return { ...changedBalance(summary), ...(keys.length > 0 && { achievementKeys: keys }) };
}

/** Of a block that was lifted nothing is left, whatever the reply leaves out. */
export function changedByBlock({ blocked }: BlockOrder, reply: Changes | null): Changes {
  const lifted = { isBlocked: false, blockedUntil: null, blockedReason: null };
  return { ...(!blocked && lifted), ...reply };
}

function present(fields: Changes): Changes {
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => value != null));
}

/** Whole Coins above 0, or null for anything else. */
export function coinsAmount(typed: string): number | null {
  const amount = Math.trunc(Number(typed));
  return Number.isFinite(amount) && amount > 0 ? amount : null;
}
