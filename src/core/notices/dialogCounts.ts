import { apiClient } from "../api/apiClient";
import { getDialogMessages, markDialogRead } from "../api/dialogs";
import { listenTo } from "../gateway/listenTo";
import { listOf, toId, unreadCountOf } from "../recordFields";
import type { DialogUnread, Id, Time } from "../records";
import { storedPreference } from "../storedPreference";
import type { LatestDialogs } from "./latestDialogs";
import type { NoticeDependencies } from "./raiseNotice";
import { unreadCounters } from "./unreadCounters";
import type { UnreadCounters } from "./unreadCounters";
import { followUnread } from "./unreadReading";

/** What was written in dialogs up to this moment is put aside, by the service's clock; null for nothing. */
const asideUntil = (userId: Id) =>
  storedPreference<number | null>({
    key: `dialogsPutAside:${userId}`,
    parse: (stored) => Number(stored) || null,
  });

export interface DialogCounts {
  /**
   * For "Прочитать все". The service isn't told: those who wrote there would see their words as read. So it goes on
   * counting them, and here they count again once something new has come in their dialog.
   */
  putAside: () => void;
  end: () => void;
}

/** The numbers of unread messages in the user's dialogs. */
export function followDialogCounts(
  dependencies: NoticeDependencies,
  dialogs: LatestDialogs,
): DialogCounts {
  const { notices, gateway } = dependencies;
  const stored = asideUntil(dependencies.userId);
  /** Where nothing can be stored. */
  let until: number | null = null;

  async function withoutAside(unread: UnreadCounters): Promise<UnreadCounters> {
    const time = stored.read() ?? until;
    if (time === null) return unread;
    const isAside = (writtenAt: number): boolean => writtenAt > 0 && writtenAt <= time;
    const latest = unread.size > 0 ? await dialogs.read() : [];
    const aside = new Set(
      latest.filter(({ lastMessageAt }) => isAside(timeOf(lastMessageAt))).map(({ id }) => id),
    );
    const left = new Map([...unread].filter(([id]) => !aside.has(id)));
    if (left.size === unread.size) {
      until = null;
      stored.remove();
    }
    return left;
  }

  const { read, tellRead, end } = followUnread(dependencies, {
    kind: "dialogCounters",
    async ask() {
      const rows = listOf((await apiClient.get<DialogUnread[]>("/dm/unread")).data);
      return withoutAside(unreadCounters(rows.map((row) => [row.dialogId, unreadCountOf(row)])));
    },
    lossIn: (event) => toId(/^dm:(\d+):(message\.(delete|hide)|clear)$/.exec(event)?.[1]),
    emitRead: (dialogId) => void gateway.emit("dm.read", { dialogId }),
    postRead: markDialogRead,
    readNewest: (dialogId) => getDialogMessages(dialogId, { force: true }),
  });
  notices.setState({ tellDialogRead: tellRead });
  const endListening = listenTo(gateway, { connect: () => void read() });
  void read();

  return {
    putAside() {
      const { dialogCounters, notifications } = notices.getState();
      if (dialogCounters.size === 0) return;
      const told = notifications.filter(({ type }) => type === "dm");
      until = Math.max(
        0,
        ...dialogs.known().map(({ lastMessageAt }) => timeOf(lastMessageAt)),
        ...told.map(({ createdAt }) => timeOf(createdAt)),
      );
      stored.write(until);
    },
    end() {
      end();
      endListening();
    },
  };
}

/** 0 without a time. */
function timeOf(time: Time | null | undefined): number {
  return Date.parse(time ?? "") || 0;
}
