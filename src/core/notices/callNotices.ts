import { toId } from "../recordFields";
import type { Id } from "../records";
import type { NoticeDependencies } from "./raiseNotice";

/** A line of a dialog's call log, raised on the window by the calls. */
interface CallLogEntry {
  type?: string | null;
  dialogId?: Id | null;
  fromUserName?: string | null;
}

const CALL_LOG = "dm-call-log";

export function followMissedCalls({ notices }: NoticeDependencies): () => void {
  function onCallLog(event: Event): void {
    const entry = (event as CustomEvent<CallLogEntry | null>).detail;
    const dialogId = toId(entry?.dialogId);
    if (entry?.type !== "missed" || dialogId === null) return;
    notices.getState().pushSystemNotification({
      title: "Пропущенный звонок",
      text: `${entry.fromUserName?.trim() || "Пользователь"} · Откройте диалог, чтобы перезвонить.`,
      actionPath: `/dm/${dialogId}`,
      collapseKey: `missed-call:${dialogId}`,
      category: "missed-call",
      // The call shows one of its own.
      desktop: false,
    });
  }

  window.addEventListener(CALL_LOG, onCallLog);
  return () => window.removeEventListener(CALL_LOG, onCallLog);
}
