import { useNavigate } from "react-router";
import type { NotificationItem } from "../../core/notices/notification";
import { useNotifications } from "../../core/notices/NotificationsProvider";
import { ticketPath } from "../../core/notices/supportNotices";
import { toId } from "../../core/recordFields";
import { useVoice } from "../../voice/VoiceProvider";

/** Reads a notice and goes to what it is about. */
export function useOpenNotice(): (notice: NotificationItem) => void {
  const markRead = useNotifications((notices) => notices.markRead);
  const markDialogRead = useNotifications((notices) => notices.markDialogRead);
  const markChannelRead = useNotifications((notices) => notices.markChannelRead);
  const requestFocus = useVoice((voice) => voice.requestFocus);
  const navigate = useNavigate();

  return (notice) => {
    markRead(notice.id);
    if (notice.type === "dm") markDialogRead(notice.data.dialogId);
    if (notice.type === "guild-message") {
      markChannelRead(notice.data.channelId);
      requestFocus(notice.data.channelId);
    }
    const path = pathOf(notice);
    if (path) void navigate(path);
  };
}

/** "" for a notice that leads nowhere. */
function pathOf({ type, data }: NotificationItem): string {
  switch (type) {
    case "dm":
      return toId(data.dialogId) === null ? "" : `/dm/${data.dialogId}`;
    case "friend":
      return "/dm";
    case "support":
    case "support-reply":
      return ticketPath(type, data.ticketId);
    case "guild-invite":
      return "/guilds?tab=invites";
    case "guild-message":
      return data.guildId ? `/guilds/${data.guildId}` : "";
    case "system":
      return data.actionPath;
  }
}
