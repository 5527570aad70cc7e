import type { Id, UserSummary } from "../core/records";

/** An incoming call of a dialog, as its invitation offers it. */
export interface DmCallOffer {
  dialogId: Id;
  fromUserId: Id;
  fromUser?: UserSummary | null;
  callId?: string | null;
  callType?: string | null;
  /** The one-to-one dialog whose call moves into this group. */
  upgradeFromDialogId?: Id | null;
}
