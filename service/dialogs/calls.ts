import type { Id } from "../../src/core/records";
import { inMemory, type Service } from "../kernel/service";
import { dialogRoom } from "./rows";

/** Who is in a dialog's call; without a call `callId` is null. */
export interface DialogCall {
  dialogId: Id;
  userIds: Id[];
  callId: string | null;
}

const calls = inMemory(() => ({
  running: new Map<Id, DialogCall>(),
  /** Takes somebody out of a dialog's call. */
  expel(_dialogId: Id, _userId: Id): void {},
}));

/** Where the calls run, they hear who may no longer take part. */
export function hostCalls(service: Service, expel: (dialogId: Id, userId: Id) => void): void {
  calls(service).expel = expel;
}

export function expelFromCall(service: Service, dialogId: Id, userId: Id): void {
  calls(service).expel(dialogId, userId);
}

export function callIn(service: Service, dialogId: Id): DialogCall {
  return calls(service).running.get(dialogId) ?? { dialogId, userIds: [], callId: null };
}

/** To be told after every change of the people in a call; the dialog's room hears of it. */
export function setCall(service: Service, call: DialogCall): void {
  const { running } = calls(service);
  if (call.userIds.length) running.set(call.dialogId, call);
  else running.delete(call.dialogId);
  const room = dialogRoom(call.dialogId);
  service.gateway.toRoom(room, `${room}:voice.users`, callIn(service, call.dialogId));
}
