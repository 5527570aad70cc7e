import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import type { CatchAllListener, Gateway } from "../gateway/listenTo";
import { listenTo } from "../gateway/listenTo";
import { toId } from "../recordFields";
import type { Id } from "../records";
import type { SessionSource } from "../session/whileSignedIn";
import { whileSignedIn } from "../session/whileSignedIn";
import { dialogVoiceStateOf } from "./dialogVoiceState";
import type { DialogVoiceState } from "./dialogVoiceState";

/**
 * The dialogs whose events the gateway sends here. Several screens want the same room at a time (the
 * open dialog, the list of dialogs, a call), and one that leaves must not silence the others: so each
 * holds the room here, and listens to the gateway for `dm:<id>:...` by itself.
 */
export interface DialogRooms {
  /** Who is in the call of each held dialog, as the service last told. */
  voiceStates: ReadonlyMap<Id, DialogVoiceState>;
  /** Keeps the room joined until the result is called. */
  hold: (dialogId: Id) => () => void;
  /** Follows the gateway until the result is called. */
  start: () => () => void;
}

interface Dependencies {
  gateway: Gateway;
  session: SessionSource;
}

interface Room {
  holders: number;
  isJoined: boolean;
  /** The service has taken the user out of the dialog. */
  isClosed: boolean;
}

export function createDialogRooms({ gateway, session }: Dependencies): StoreApi<DialogRooms> {
  const rooms = new Map<Id, Room>();

  return createStore<DialogRooms>((set, get) => {
    /** A cut connection would keep the event for later; each connection joins anew anyway. */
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

    /** Only members hear of a dialog's changes: after a removal, the first one means a return. */
    function onRefresh(event: { dialogId?: Id | null } | undefined): void {
      const dialogId = toId(event?.dialogId) ?? 0;
      const room = rooms.get(dialogId);
      if (!room?.isClosed) return;
      // A join tried in between was refused without a word.
      Object.assign(room, { isJoined: false, isClosed: false });
      join(dialogId, room);
    }

    const onAnyEvent: CatchAllListener = (event, payload) => {
      const dialogId = toId(/^dm:(\d+):voice\.users$/.exec(event)?.[1]);
      if (dialogId === null || !rooms.has(dialogId)) return;
      const state = dialogVoiceStateOf(dialogId, payload);
      if (state) set({ voiceStates: new Map(get().voiceStates).set(dialogId, state) });
    };

    function followGateway(): () => void {
      const endListening = listenTo(gateway, {
        connect: joinAll,
        "dm.dialog.removed": onRemoved,
        "dm.dialogs.refresh": onRefresh,
      });
      gateway.onAny(onAnyEvent);
      return () => {
        endListening();
        gateway.offAny(onAnyEvent);
        set({ voiceStates: new Map() });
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
          // A view that is drawn anew lets go and takes hold in one turn, and stays in the room.
          queueMicrotask(() => {
            if (room.holders === 0 && rooms.get(dialogId) === room) leave(dialogId, room);
          });
        };
      },
      start: () => whileSignedIn(session, followGateway),
    };
  });
}
