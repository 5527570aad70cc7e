/*
 * Checks the shape of what clients send about calls and hands each body to Calls, which decides
 * whether the sender may do it.
 */
import { z } from "zod";
import type { Gateway } from "../kernel/gateway";
import { anId } from "../kernel/inputs";
import type { Calls } from "./calls";

/** How calls are placed, answered and declined; clients want no answer to any of it. */
export function declareCallEvents(gateway: Gateway, calls: Calls): void {
  const callId = z.string().min(1).max(100);
  // Without an id, accept, reject and end concern whatever call the dialog has now.
  const inCall = { dialogId: anId, callId: callId.nullish() };
  const invitation = {
    dialogId: anId,
    callId,
    callType: z.enum(["audio", "video", "screen"]),
    upgradeFromDialogId: anId.nullish(),
  };
  gateway.on("dm.voice.invite", invitation, (connection, body) => calls.invite(connection, body));
  gateway.on("dm.voice.accept", inCall, (connection, body) => calls.accept(connection, body));
  gateway.on(
    "dm.voice.reject",
    { ...inCall, reason: z.enum(["rejected", "forbidden", "ring_expired"]) },
    (connection, body) => calls.reject(connection, body),
  );
  // Hanging up comes as a leave request; this one is for a client that couldn't place or answer.
  gateway.on("dm.voice.end", inCall, (connection, body) => calls.fail(connection, body));
}
