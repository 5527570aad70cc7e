/*
 * Gives a callback that marks a notice read, clears the dialog's or channel's own unread state
 * where the type has one, and then goes to the path from `describeNotice`.
 */
import { describeNotice } from "../../core/notices/noticeKinds";
import type { NotificationItem } from "../../core/notices/notification";
import { useNotifications } from "../../core/notices/NotificationsProvider";
import { useGoTo } from "../../ui/useGoTo";
import { useVoice } from "../../voice/VoiceProvider";

/** Reads a notice and goes to what it is about. */
export function useOpenNotice(): (notice: NotificationItem) => void {
  const markRead = useNotifications((notices) => notices.markRead);
  const markDialogRead = useNotifications((notices) => notices.markDialogRead);
  const markChannelRead = useNotifications((notices) => notices.markChannelRead);
  const requestFocus = useVoice((voice) => voice.requestFocus);
  const goTo = useGoTo();

  return (notice) => {
    markRead(notice.id);
    if (notice.type === "dm") markDialogRead(notice.data.dialogId);
    if (notice.type === "guild-message") {
      markChannelRead(notice.data.channelId);
      // The path leads to the guild's page, so the channel to show there is passed through the
      // voice store.
      requestFocus(notice.data.channelId);
    }
    const { path } = describeNotice(notice);
    // Without a path, the notice is read and the user stays.
    if (path) void goTo(path);
  };
}
