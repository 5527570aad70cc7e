import { CALL_LOG_EVENT } from "../dialogs/callLog";
import type { CallLogEntry } from "../dialogs/callLog";
import { toId } from "../recordFields";
import type { NoticeDependencies } from "./raiseNotice";

export function followMissedCalls({ notices }: NoticeDependencies): () => void {
  function onCallLog(event: Event): void {
    const entry = (event as CustomEvent<Partial<CallLogEntry> | null>).detail;
    const dialogId = toId(entry?.dialogId);
    if (entry?.type !== "missed" || dialogId === null) return;
    notices.getState().pushSystemNotification({
      title: "Пропущенный звонок",
      text: `${entry.fromUserName?.trim() || "Пользователь"} · Откройте диалог, чтобы перезвонить.`,
      actionPath: `/dm/${dialogId}`,
      collapseKey: `missed-call:${dialogId}`,
      category: "missed-call",
      // The call itself has shown a native notice.
      desktop: false,
    });
  }

  window.addEventListener(CALL_LOG_EVENT, onCallLog);
  return () => window.removeEventListener(CALL_LOG_EVENT, onCallLog);
}
