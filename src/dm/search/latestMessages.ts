import { requestPage } from "../../core/api/cursorPages";
import { isRefused } from "../../core/api/refusal";
import type { Gateway } from "../../core/gateway/listenTo";
import { toId } from "../../core/recordFields";
import type { DmMessage, Id } from "../../core/records";

const PAGE_SIZE = 50;

/** The latest messages of each searched dialog, until something happens there. */
export function createLatestMessages(gateway: Pick<Gateway, "onAny" | "offAny">) {
  const pages = new Map<Id, readonly DmMessage[]>();
  /** Dialogs in which something has happened while they were read. */
  const outdated = new Set<Id>();

  const onAnyEvent = (event: string, payload?: unknown): void => {
    const inRoom = /^dm:(\d+):(?:message|clear)/.exec(event)?.[1];
    const isNotice = event === "dm.notify";
    const dialogId = toId(isNotice ? (payload as { dialogId?: Id } | undefined)?.dialogId : inRoom);
    if (dialogId !== null) {
      pages.delete(dialogId);
      outdated.add(dialogId);
    }
  };

  return {
    /** Fails only when the service doesn't answer: a dialog that has gone holds nothing. */
    async of(dialogId: Id): Promise<readonly DmMessage[]> {
      const kept = pages.get(dialogId);
      if (kept) return kept;
      outdated.delete(dialogId);
      try {
        const { items } = await requestPage<DmMessage>(`/dm/${dialogId}`, { limit: PAGE_SIZE });
        if (!outdated.has(dialogId)) pages.set(dialogId, items);
        return items;
      } catch (refusal) {
        if (isRefused(refusal)) return [];
        throw refusal;
      }
    },
    /** Of what happens during a cut nobody tells. */
    forget: () => pages.clear(),
    start(): () => void {
      gateway.onAny(onAnyEvent);
      return () => {
        gateway.offAny(onAnyEvent);
        pages.clear();
      };
    },
  };
}
