/*
 * Shows whether one person is here: a dot and the label of his status, or, when he is offline, the
 * time he was last seen, and the activity's name while he is not offline. Presence comes from the
 * hooks of the provider, and a leaving time reported there makes the dialog list renew this
 * dialog's record, from which fresher fields of the person may come.
 */
import { useEffect } from "react";
import { formatLastSeenLabel } from "../../../core/people/lastSeen";
import {
  useActivity,
  useEffectiveStatus,
  useLastSeenAt,
  useLeftAt,
} from "../../../core/presence/OnlineProvider";
import { displayedStatus } from "../../../core/presence/statusOptions";
import type { Id, Time, UserSummary } from "../../../core/records";
import { useDMPage } from "../../dmPageContext";

/** Whether the other one of two is here, when he was last, and what he plays. */
export function PeerStatus({ dialogId, peer }: { dialogId: Id; peer: UserSummary }) {
  const status = useEffectiveStatus(peer.id, peer.status);
  useFreshRecord(dialogId, useLeftAt(peer.id));
  const activity = useActivity(peer.id);
  const lastSeen = formatLastSeenLabel(useLastSeenAt(peer), peer.lastSeenVisibility);
  return (
    <p className="dialog-status">
      <span className={`status-dot is-${status}`} />
      <span className="truncate">
        {status === "offline" ? `Был(а) в сети: ${lastSeen}` : displayedStatus(status, false).label}
      </span>
      {status !== "offline" && activity?.name && (
        <span className="truncate">
          <span aria-hidden>🎮</span> Играет в {activity.name}
        </span>
      )}
    </p>
  );
}

/** Whoever goes may have chosen meanwhile to show less of it. */
function useFreshRecord(dialogId: Id, leftAt: Time | null): void {
  const { dialogs } = useDMPage();
  useEffect(() => {
    // Runs once for each new leaving time, and on mount if one is known already; null asks for
    // nothing.
    if (leftAt) dialogs.getState().renew(dialogId);
  }, [dialogs, dialogId, leftAt]);
}
