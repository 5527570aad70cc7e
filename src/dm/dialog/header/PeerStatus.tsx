import { useEffect, useRef } from "react";
import { formatLastSeenLabel } from "../../../core/people/lastSeen";
import { useActivity, useEffectiveStatus } from "../../../core/presence/OnlineProvider";
import { displayedStatus } from "../../../core/presence/statusOptions";
import type { Id, UserSummary } from "../../../core/records";
import { useDMPage } from "../../dmPageContext";

/** Whether the other one of two is here, when he was last, and what he plays. */
export function PeerStatus({ dialogId, peer }: { dialogId: Id; peer: UserSummary }) {
  const status = useEffectiveStatus(peer.id, peer.status);
  useFreshLastVisit(dialogId, status !== "offline");
  const activity = useActivity(peer.id);
  const lastSeen = formatLastSeenLabel(peer.lastSeenAt, peer.lastSeenVisibility);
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

/** The record at hand tells when somebody was here before this visit: when he goes, it is read anew. */
function useFreshLastVisit(dialogId: Id, isHere: boolean): void {
  const { dialogs } = useDMPage();
  const wasHere = useRef(false);
  useEffect(() => {
    if (wasHere.current && !isHere) dialogs.getState().renew(dialogId);
    wasHere.current = isHere;
  }, [dialogs, dialogId, isHere]);
}
