import { listenTo } from "../gateway/listenTo";
import { formatDisplayName } from "../people/userTag";
import { toId, userImageOf } from "../recordFields";
import type { FriendRequest, Id } from "../records";
import { playNotificationSound } from "../sounds";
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
    const sender = formatDisplayName(fromUser);
    raiseNotice(
      dependencies,
      { type: "friend", collapseKey: `friend:${requestId}`, data: { requestId, fromUser } },
      {
        title: "Новая заявка в друзья",
        body: sender,
        icon: fromUser && userImageOf(fromUser),
        fallbackName: sender,
        clickPath: "/dm?view=requests",
        playFallbackSound: playNotificationSound,
      },
    );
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

  return listenTo(dependencies.gateway, {
    "friends.request.incoming": onFriendIncoming,
    "friends.request.accepted": (event?: RequestEvent) => onAnswered(event?.request?.id),
    "friends.request.rejected": (event?: RejectionEvent) => onAnswered(event?.requestId),
  });
}
