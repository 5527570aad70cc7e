import type { Id } from "../../src/core/records";
import type { Service } from "../kernel/service";
import { dialogRoom } from "./rows";

/** Who is in a dialog's call; without a call `callId` is null. */
export interface DialogCall {
  dialogId: Id;
  userIds: Id[];
  callId: string | null;
}

/** Takes somebody out of a dialog's call. */
type Expel = (dialogId: Id, userId: Id) => void;

const calls = new WeakMap<Service, Map<Id, DialogCall>>();
const hosts = new WeakMap<Service, Expel>();

/** Where the calls run, they hear who may no longer take part. */
export function hostCalls(service: Service, expel: Expel): void {
  hosts.set(service, expel);
}

export function expelFromCall(service: Service, dialogId: Id, userId: Id): void {
  hosts.get(service)?.(dialogId, userId);
}

export function callIn(service: Service, dialogId: Id): DialogCall {
  return calls.get(service)?.get(dialogId) ?? { dialogId, userIds: [], callId: null };
}

/** To be told after every change of the people in a call; the dialog's room hears of it. */
export function setCall(service: Service, call: DialogCall): void {
  const known = calls.get(service) ?? new Map<Id, DialogCall>();
  calls.set(service, known);
  if (call.userIds.length) known.set(call.dialogId, call);
  else known.delete(call.dialogId);
  const room = dialogRoom(call.dialogId);
  service.gateway.toRoom(room, `${room}:voice.users`, callIn(service, call.dialogId));
}
