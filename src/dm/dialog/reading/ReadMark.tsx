/*
 * Draws the check beside a message of the signed-in user by comparing its time with the peer's
 * latest read mark, which the page's readMarks store keeps.
 */
import { useStore } from "zustand";
import { authorOf, toId } from "../../../core/recordFields";
import type { Message } from "../../../core/records";
import { useAuth } from "../../../core/session/AuthProvider";
import { timeOf } from "../../../messages/feed/messageOrder";
import { useDialogPage } from "../dialogPageContext";
import { useOpenPeerId } from "../useOpenDialog";

/** Beside one's own messages in a dialog of two: one check for sent, two for read. */
export function ReadMark({ message }: { message: Message }) {
  const { readMarks } = useDialogPage();
  const userId = useAuth((auth) => auth.user?.id ?? null);
  const peerId = useOpenPeerId();
  // Hooks must run before any return, so a missing peer looks up 0 here; the next line then draws
  // nothing.
  const readAt = useStore(readMarks, (marks) => marks.readAt.get(peerId ?? 0));
  if (peerId === null || userId === null || toId(authorOf(message)?.id) !== userId) return null;
  // A mark of the same moment counts as read. Without a mark it stays at one check.
  const isRead = timeOf(readAt) >= timeOf(message.createdAt) && readAt !== undefined;
  return (
    <span
      className={`dialog-read-mark ${isRead ? "is-read" : ""}`}
      title={isRead ? "Прочитано" : "Отправлено"}
    >
      {isRead ? "✓✓" : "✓"}
    </span>
  );
}
