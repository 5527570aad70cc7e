/*
 * Checks what a press on a call button leads to, given the user's own call state and who is in the
 * dialog's voice room. facts always describes dialog 5 as seen by user 1, so user 2 is the one
 * other person in the running call.
 */
import { expect, test } from "vitest";
import type { DmCallState } from "../../../calls/dmCallState";
import { callStep, joinableCall } from "./callStep";
import type { CallFacts } from "./callStep";

const IDLE = { status: "idle", dialogId: null } as const;
const running = { callId: "c", userIds: [1, 2] };
const facts = (
  callState: Pick<DmCallState, "status" | "dialogId">,
  voice?: CallFacts["voice"],
): CallFacts => ({ dialogId: 5, userId: 1, callState, voice });

// Each row is also a check of joinableCall: it must give a call exactly when the step is "join",
// so the button's label and its action can't disagree.
test.each<[string, CallFacts, string]>([
  ["nobody talks", facts(IDLE), "call"],
  [
    "one's own session alone is left in the room",
    facts(IDLE, { callId: "c", userIds: [1] }),
    "call",
  ],
  ["the others talk", facts(IDLE, running), "join"],
  [
    "the others talk, and the user elsewhere",
    facts({ status: "connected", dialogId: 6 }, running),
    "join",
  ],
  ["it rings here", facts({ status: "incoming", dialogId: 5 }, running), "call"],
  ["the user talks here", facts({ status: "connected", dialogId: 5 }, running), "switch"],
  ["the user talks elsewhere", facts({ status: "connected", dialogId: 6 }), "call"],
])("a call button while %s", (_, given, step) => {
  expect(callStep(given, "video").step).toBe(step);
  expect(joinableCall(given) !== null).toBe(step === "join");
});

// The user's own id 1 is filtered out of [1, 2], which leaves 2 as fromUserId. The call type is
// that of the pressed button.
test("joining names the running call and somebody in it", () => {
  const offer = { dialogId: 5, callId: "c", callType: "screen", fromUserId: 2 };
  expect(callStep(facts(IDLE, running), "screen")).toEqual({ step: "join", offer });
});
