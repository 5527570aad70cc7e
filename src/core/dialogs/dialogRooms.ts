import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import type { CatchAllListener, Gateway } from "../gateway/listenTo";
import { listenTo } from "../gateway/listenTo";
import { toId } from "../recordFields";
import { learnServiceTime } from "../serviceTime";
import type { Id } from "../records";
import { clearCallLog } from "./callLog";
import { dialogVoiceStateOf } from "./dialogVoiceState";
import type { DialogVoiceState } from "./dialogVoiceState";

/**
 * The dialogs whose events the gateway sends to this client. Several parts need the same room at a time (the
 * open dialog, the list of dialogs, a call). If each joined and left by itself, the first to leave would cut
 * off the others. So each holds the room here, and the last one that lets go leaves it. The events
 * `dm:<id>:...` themselves are heard on the gateway.
 */
export interface DialogRooms {
  /** Who is in the call of each held dialog. The service tells it at the join and at each change. */
  voiceStates: ReadonlyMap<Id, DialogVoiceState>;
  /** Keeps the room joined until the result is called. */
  hold: (dialogId: Id) => () => void;
  /** Follows the gateway until the result is called. */
  start: () => () => void;
}

interface Room {
  holders: number;
  isJoined: boolean;
  /** The service has taken the user out of the dialog. */
  isClosed: boolean;
}

export function createDialogRooms(gateway: Gateway): StoreApi<DialogRooms> {
  const rooms = new Map<Id, Room>();

  return createStore<DialogRooms>((set, get) => {
    /** Sends nothing while disconnected: each new connection joins all rooms. */
    function join(dialogId: Id, room: Room): void {
      if (room.isJoined || !gateway.connected) return;
      room.isJoined = true;
      gateway.emit("dm.join", { dialogId });
    }

    function leave(dialogId: Id, room: Room): void {
      rooms.delete(dialogId);
      forgetVoice(dialogId);
      if (room.isJoined && gateway.connected) gateway.emit("dm.leave", { dialogId });
    }

    function forgetVoice(dialogId: Id): void {
      if (!get().voiceStates.has(dialogId)) return;
      const voiceStates = new Map(get().voiceStates);
      voiceStates.delete(dialogId);
      set({ voiceStates });
    }

    function joinAll(): void {
      for (const [dialogId, room] of rooms) {
        room.isJoined = false;
        join(dialogId, room);
      }
    }

    function onRemoved(event: { dialogId?: Id | null } | undefined): void {
      const dialogId = toId(event?.dialogId) ?? 0;
      const room = rooms.get(dialogId);
      if (room) Object.assign(room, { isJoined: false, isClosed: true });
      forgetVoice(dialogId);
    }

    /** Sent to the dialog's members only: after a removal it means that the user has been added again. */
    function onRefresh(event: { dialogId?: Id | null } | undefined): void {
      const dialogId = toId(event?.dialogId) ?? 0;
      const room = rooms.get(dialogId);
      if (!room?.isClosed) return;
      // The room may have been asked for in between: the service refuses without an answer.
      Object.assign(room, { isJoined: false, isClosed: false });
      join(dialogId, room);
    }

    const onAnyEvent: CatchAllListener = (event, payload) => {
      learnServiceTime(event, payload);
      const clearedId = toId(/^dm:(\d+):clear$/.exec(event)?.[1]);
      // Wherever it was cleared from, and whatever page is open here.
      if (clearedId !== null) clearCallLog(clearedId);
      const dialogId = toId(/^dm:(\d+):voice\.users$/.exec(event)?.[1]);
      if (dialogId === null || !rooms.has(dialogId)) return;
      const state = dialogVoiceStateOf(dialogId, payload);
      if (state) set({ voiceStates: new Map(get().voiceStates).set(dialogId, state) });
    };

    function start(): () => void {
      const endListening = listenTo(gateway, {
        connect: joinAll,
        "dm.dialog.removed": onRemoved,
        "dm.dialogs.refresh": onRefresh,
      });
      gateway.onAny(onAnyEvent);
      return () => {
        endListening();
        gateway.offAny(onAnyEvent);
      };
    }

    return {
      voiceStates: new Map(),
      hold(dialogId) {
        const room = rooms.get(dialogId) ?? { holders: 0, isJoined: false, isClosed: false };
        rooms.set(dialogId, room);
        room.holders += 1;
        join(dialogId, room);
        let isHeld = true;
        return () => {
          if (!isHeld) return;
          isHeld = false;
          room.holders -= 1;
          // A view that is drawn anew releases the room and holds it again at once, which is no reason to leave.
          queueMicrotask(() => {
            if (room.holders === 0 && rooms.get(dialogId) === room) leave(dialogId, room);
          });
        };
      },
      start,
    };
  });
}
