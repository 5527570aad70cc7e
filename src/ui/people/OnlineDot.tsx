import { useEffectiveStatus } from "../../core/presence/OnlineProvider";
import type { Id, UserStatus } from "../../core/records";

interface Props {
  userId: Id | null | undefined;
  /** The status in the record at hand. */
  status?: UserStatus | null;
}

/** Whether somebody is here; on a picture it sits at the lower edge. */
export function OnlineDot({ userId, status }: Props) {
  return <span className={`status-dot is-${useEffectiveStatus(userId, status)}`} />;
}
