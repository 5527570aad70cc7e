import { isLikelyGroupDialog } from "../../core/dialogs/dialogPeople";
import { listenTo } from "../../core/gateway/listenTo";
import type { GatewayListener } from "../../core/gateway/listenTo";
import { toId } from "../../core/recordFields";
import { toText } from "../../core/toText";
import { resolveVoiceEndPlan } from "../../voice/session/line/serviceOrders";
import type { DmCallStatus } from "../dmCallState";
import type { CallBase } from "./callBase";
import { connect, waitOn } from "./connecting";
import { closeCall } from "./ending";

type CallNotice = Readonly<Record<string, unknown>> | undefined;

interface NoticeFacts {
  readonly status: DmCallStatus;
  readonly isGroup: boolean;
  /** The service has let the user into the voice room. */
  readonly hasJoined: boolean;
  /** The notice comes from another client of the user, or from this one. */
  readonly isOwn: boolean;
  readonly reason: string;
}

type Consequence = "connect" | "wait on" | "answered elsewhere" | "close" | null;

/** What somebody's answer means here. In a group, one member's answer doesn't connect the others. */
function afterAccept({ status, isGroup }: Pick<NoticeFacts, "status" | "isGroup">): Consequence {
  if (status === "outgoing") return "connect";
  return status === "incoming" && !isGroup ? "answered elsewhere" : null;
}

/** What it means that somebody declined, or that nobody answered in time. */
function afterReject({ status, isGroup, hasJoined, isOwn, reason }: NoticeFacts): Consequence {
  if (status === "incoming") return "close";
  if (status !== "outgoing") return null;
  if (isOwn && reason === "ring_expired" && hasJoined) return "wait on";
  return isGroup ? null : "close";
}

/** Reasons such as "ended" are for programs; others are sentences for the user. */
function isSentence(reason: string): boolean {
  return /[а-яё]/i.test(reason);
}

/**
 * Follows what others do to the call. The service sends each notice over the gateway and over the voice connection;
 * the second copy finds the work done.
 */
export function followNotices(call: CallBase): void {
  const { store, session, dependencies, report } = call;

  /** Null for what is about another call. */
  function factsOf(event: CallNotice): NoticeFacts | null {
    const { callState, dialog } = store.getState();
    const callId = toText(event?.callId);
    const isOtherCall = callId && callState.callId && callId !== callState.callId;
    const isHere = callState.dialogId !== null && toId(event?.dialogId) === callState.dialogId;
    if (!isHere || isOtherCall) return null;
    return {
      status: callState.status,
      isGroup: isLikelyGroupDialog(dialog, call.ownId()),
      hasJoined: call.current().hasJoined,
      isOwn: toId(event?.fromUserId) === call.ownId(),
      reason: toText(event?.reason).toLowerCase() || "rejected",
    };
  }

  function follow(
    consequence: Consequence,
    reason: "remote_reject" | "remote_end",
    event: CallNotice,
  ): void {
    if (consequence === "connect") connect(call, toText(event?.callId) || null);
    else if (consequence === "wait on") waitOn(call);
    else if (consequence === "answered elsewhere") closeCall(call, "answered_elsewhere");
    else if (consequence === "close") {
      const text = toText(event?.reason);
      closeCall(call, reason, {
        details: { reason: text },
        notice: isSentence(text) ? text : undefined,
      });
    }
  }

  const listeners: Record<"accept" | "reject" | "end", GatewayListener> = {
    accept(event: CallNotice) {
      const facts = factsOf(event);
      if (!facts) return;
      report("remote_accept");
      follow(afterAccept(facts), "remote_end", event);
    },
    reject(event: CallNotice) {
      const facts = factsOf(event);
      if (!facts) return;
      report("remote_reject", { about: facts.reason, meta: { reason: facts.reason } });
      const userId = toId(event?.fromUserId);
      const { declinedIds } = store.getState();
      if (userId !== null && !facts.isOwn)
        store.setState({ declinedIds: [...declinedIds, userId] });
      follow(afterReject(facts), "remote_reject", event);
    },
    end(event: CallNotice) {
      const { callState } = store.getState();
      const plan = resolveVoiceEndPlan({
        payload: event,
        scopeKey: "dialogId",
        scopeId: callState.dialogId,
        activeVoiceSessionId: session.getState()?.room.session.voiceSessionId,
        activeCallId: callState.callId,
        requireVoiceSession: true,
      });
      if (!plan) return;
      const isAnswered = plan.reason === "answered";
      // Whoever has answered himself is told as well, maybe while the call changes its server.
      if (isAnswered && callState.status !== "incoming") return;
      report("remote_end", { about: plan.reason, meta: { reason: plan.reason } });
      follow(isAnswered ? "answered elsewhere" : "close", "remote_end", event);
    },
  };

  const named = (prefix: string): Record<string, GatewayListener> =>
    Object.fromEntries(Object.entries(listeners).map(([name, job]) => [`${prefix}.${name}`, job]));

  call.follow(
    () => [store.getState().callState.dialogId],
    (dialogId) =>
      dialogId === null ? undefined : listenTo(dependencies.gateway, named(`dm:${dialogId}:voice`)),
  );
  // The voice connection may change during a call; the room's signalling keeps the listeners on the current one.
  call.follow(
    () => [session.getState()],
    (open) =>
      open?.room.signalling.listen(listeners) ?? listenTo(dependencies.gateway, named("dm.voice")),
  );
}
