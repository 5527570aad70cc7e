/*
 * Keeps the friend entries in the notification store in step with the requests behind them. An
 * incoming request raises a notice keyed by the request's id, and an accepted or rejected one
 * takes its entry out again. On each connect the ids in the store are compared with the requests
 * still pending, and entries whose request is gone are removed in the same way.
 */
import { getIncomingFriendRequests } from "../api/friends";
import { listenTo } from "../gateway/listenTo";
import { toId, toIds } from "../recordFields";
import type { FriendRequest, Id } from "../records";
import { raiseNotice } from "./raiseNotice";
import type { NoticeDependencies } from "./raiseNotice";

interface RequestEvent {
  request?: FriendRequest | null;
}
interface RejectionEvent {
  requestId?: Id | null;
}

export function followFriendRequests(dependencies: NoticeDependencies): () => void {
  function onFriendIncoming(event: RequestEvent | undefined): void {
    const requestId = toId(event?.request?.id);
    if (requestId === null) return;
    const fromUser = event?.request?.fromUser;
    raiseNotice(dependencies, {
      type: "friend",
      collapseKey: `friend:${requestId}`,
      data: { requestId, fromUser },
    });
  }

  /** Perhaps in another place than behind the bell. */
  function onAnswered(answeredId: Id | null | undefined): void {
    const { notifications, removeNotification } = dependencies.notices.getState();
    const requestId = toId(answeredId);
    const entry = notifications.find(
      (one) => one.type === "friend" && toId(one.data.requestId) === requestId,
    );
    if (entry) removeNotification(entry.id);
  }

  /** Nobody tells what was answered while there was no line. */
  async function dropAnswered(): Promise<void> {
    const asked = dependencies.notices
      .getState()
      .notifications.flatMap((one) => (one.type === "friend" ? one.data.requestId : []));
    if (asked.length === 0) return;
    try {
      const waiting = new Set(toIds(await getIncomingFriendRequests()));
      // With entries for 3 and 5 and only 5 still waiting, 3 is removed and 5 stays. If the
      // request fails, this loop is never reached, so no entry is dropped without an answer to
      // compare it with.
      for (const id of asked) if (!waiting.has(id)) onAnswered(id);
    } catch {
      // Whoever presses an answer then is told by the service.
    }
  }

  return listenTo(dependencies.gateway, {
    connect: () => void dropAnswered(),
    "friends.request.incoming": onFriendIncoming,
    "friends.request.accepted": (event?: RequestEvent) => onAnswered(event?.request?.id),
    "friends.request.rejected": (event?: RejectionEvent) => onAnswered(event?.requestId),
  });
}
