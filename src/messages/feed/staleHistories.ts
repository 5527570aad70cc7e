import type { Gateway } from "../../core/gateway/listenTo";
import { toId } from "../../core/recordFields";
import type { Id } from "../../core/records";
import type { ChatKind } from "../chatKind";

interface Told {
  history: Pick<ChatKind["history"], "kept" | "forget">;
  room: Pick<ChatKind["room"], "prefix" | "notice" | "goneEvent">;
}

/** The prefixes of the rooms that are followed already. */
const followed = new WeakMap<Gateway, Set<string>>();

/**
 * Drops what is kept of a place as soon as something happens in it, so that one opened from a notice
 * shows the message that the notice announced. An open feed keeps its own lists anew after each event.
 * This goes on for as long as the connection itself, since the caches outlive every page.
 */
export function dropStaleHistories(gateway: Gateway, { room, history }: Told): void {
  const prefixes = followed.get(gateway) ?? new Set();
  followed.set(gateway, prefixes);
  if (prefixes.has(room.prefix)) return;
  prefixes.add(room.prefix);

  const changeInRoom = new RegExp(`^${room.prefix}:(\\d+):(?:message|clear)`);
  function drop(id: Id | null): void {
    if (id !== null) history.forget(id);
  }

  gateway.onAny((event, payload) => {
    drop(toId(changeInRoom.exec(event)?.[1]));
    if (event === room.goneEvent) drop(room.notice.id(payload));
    if (event !== room.notice.event) return;
    const id = room.notice.id(payload);
    if (id === null) return;
    // For an open place this is the second report, and the kept page has the message already.
    const { page } = history.kept(id);
    if (!room.notice.isShown(payload, page?.items ?? [])) drop(id);
  });
  // Of what happened during a cut nobody tells.
  gateway.on("connect", () => history.forget(null));
}
