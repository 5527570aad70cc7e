import { listenTo } from "../gateway/listenTo";
import { formatDisplayName } from "../people/userTag";
import { toId, userImageOf } from "../recordFields";
import type { FriendRequest } from "../records";
import { playNotificationSound } from "../sounds";
import { raiseNotice } from "./raiseNotice";
import type { NoticeDependencies } from "./raiseNotice";

export function followFriendRequests(dependencies: NoticeDependencies): () => void {
  function onFriendIncoming(event: { request?: FriendRequest | null } | undefined): void {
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

  return listenTo(dependencies.gateway, { "friends.request.incoming": onFriendIncoming });
}
