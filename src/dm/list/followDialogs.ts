import type { StoreApi } from "zustand";
import { pageClock } from "../../core/clock";
import type { Clock } from "../../core/clock";
import { listenTo } from "../../core/gateway/listenTo";
import type { Gateway } from "../../core/gateway/listenTo";
import { createPacer } from "../../core/pacer";
import { toId } from "../../core/recordFields";
import type { Id, Time } from "../../core/records";
import type { DialogList } from "./dialogList";

/** Groups change in bursts, and one reading tells of all. */
const RELOAD_PERIOD_MS = 1000;

type AboutDialog = { dialogId?: Id | null; createdAt?: Time | null } | undefined;

/** Keeps the list in step with what the service tells, without asking for what the events say themselves. */
export function followDialogs(
  list: StoreApi<DialogList>,
  gateway: Gateway,
  clock: Clock = pageClock,
): () => void {
  const { noteMessage, drop, reload } = list.getState();
  const pacer = createPacer(clock, RELOAD_PERIOD_MS, reload);

  /** The rooms of all listed dialogs are held. */
  const onAnyEvent = (event: string, payload?: unknown): void => {
    const dialogId = toId(/^dm:(\d+):message$/.exec(event)?.[1]);
    if (dialogId !== null) noteMessage(dialogId, (payload as AboutDialog)?.createdAt);
  };

  gateway.onAny(onAnyEvent);
  const endListening = listenTo(gateway, {
    "dm.notify"(event: AboutDialog) {
      const dialogId = toId(event?.dialogId);
      if (dialogId !== null) noteMessage(dialogId, event?.createdAt);
    },
    "dm.dialogs.refresh": () => pacer.ask(),
    "dm.dialog.removed"(event: AboutDialog) {
      const dialogId = toId(event?.dialogId);
      if (dialogId !== null) drop(dialogId);
    },
    connect: () => pacer.ask(),
  });
  return () => {
    gateway.offAny(onAnyEvent);
    endListening();
    pacer.end();
  };
}
