import { emitCallLog, storeCallLog } from "../../core/dialogs/callLog";
import type { CallLogEntry } from "../../core/dialogs/callLog";
import { getDialogParticipants } from "../../core/dialogs/dialogPeople";
import { JOINED_ELSEWHERE } from "../../core/dialogs/joinedElsewhere";
import { showMissedCallNotification } from "../../core/notices/callNotices";
import { formatDisplayName } from "../../core/people/userTag";
import type { Id, UserSummary } from "../../core/records";
import { toServiceTime } from "../../core/serviceTime";
import { NOTHING_OPEN } from "../../voice/session/ownWishes";
import { isInVoice } from "../../voice/voiceStore";
import { DEFAULT_DM_CALL_STATE } from "../dmCallState";
import type { DmCallFacts } from "../dmCallStore";
import type { CallBase, CallDependencies } from "./callBase";
import { sayDeclined, sayOfCall } from "./callLine";
import { tellOfCall } from "./tellOfCall";

type CloseReason =
  | "local"
  | "start_failed"
  | "incoming_invalid_dialog"
  | "incoming_accept_failed"
  | "incoming_rejected_local"
  | "incoming_switch_call"
  | "incoming_forbidden"
  | "incoming_unheard"
  | "answered_elsewhere"
  | "remote_reject"
  | "remote_end"
  | "solo_timeout"
  | "connection_lost"
  | "guild_voice_join";

interface CloseOptions {
  readonly details?: Record<string, unknown>;
  /** The conversation goes on in another dialog: he is heard and seen there as he was, and hears as he did. */
  readonly isMove?: boolean;
  /** Why it ended, for a user who did not end it. */
  readonly notice?: string;
}

/** Every call ends here, whoever or whatever ends it. */
export function closeCall(
  call: CallBase,
  reason: CloseReason = "local",
  { details, isMove = false, notice }: CloseOptions = {},
): void {
  const { store, media, session, dependencies } = call;
  const ended = store.getState();
  const { callState } = ended;
  if (callState.status === "idle") return;
  const { ownerId, connectedAt, talkEndedAt } = call.current();
  const now = dependencies.clock.now();
  const level = reason === "remote_end" || reason === "remote_reject" ? "warn" : "info";
  call.report("call_closed", { level, about: reason, meta: { reason, details } });
  sayGone(call, reason);

  call.begin(DEFAULT_DM_CALL_STATE);
  store.setState({
    incomingOffer: null,
    declinedIds: [],
    connectionStage: null,
    callError: null,
    callWarning: null,
    micError: null,
    micRetrying: false,
  });
  session.getState()?.room.changeRoom(null, { preserveWishes: isMove });
  // The next call must not begin with this one's camera, nor silent because the sound was off in this one.
  if (!isMove) media.setState({ wishes: NOTHING_OPEN, outputMuted: false });
  if (notice) tellOfCall(dependencies, callState.dialogId, notice);
  if (reason === "answered_elsewhere") leaveRoom(dependencies, callState.dialogId);
  else {
    log(call, ended, {
      ownerId,
      startedAt: toServiceTime(connectedAt ?? now),
      endedAt: toServiceTime(talkEndedAt ?? now),
    });
  }
}

/** The service can't know that somebody has gone whom it has not let into the voice room yet: others would wait. */
function sayGone(call: CallBase, reason: CloseReason): void {
  const { invitation, isAnswerDue, hasJoined } = call.current();
  if (invitation && !hasJoined) {
    // The user may be on his way into the other one's call, who called at the same moment: his own rings on.
    sayOfCall(call, "end", { reason: "failed", callId: invitation.callId });
  } else if (reason === "start_failed" || reason === "incoming_accept_failed") {
    sayOfCall(call, "end", { reason: "failed" });
  }
  if (isAnswerDue && (reason === "local" || reason === "guild_voice_join")) sayDeclined(call);
}

/**
 * The call was answered on another device. If this one is in a server's voice room, the people there could hear
 * the private call, and not every service ends the one when the other begins.
 */
function leaveRoom(dependencies: CallDependencies, dialogId: Id | null): void {
  const voice = dependencies.voice.getState();
  if (!isInVoice(voice)) return;
  voice.leaveVoice();
  tellOfCall(dependencies, dialogId, JOINED_ELSEWHERE);
}

function log(
  { dependencies }: CallBase,
  { callState, dialog, incomingOffer }: DmCallFacts,
  { ownerId, startedAt, endedAt }: { ownerId: Id | null; startedAt: number; endedAt: number },
): void {
  const { status, dialogId, fromUserId, callId, type } = callState;
  if (dialogId === null || status === "outgoing") return;
  const { user } = dependencies.session.getState();
  const fromUser: UserSummary | null =
    incomingOffer?.fromUser ??
    getDialogParticipants(dialog).find(({ id }) => id === fromUserId) ??
    (user?.id === fromUserId ? user : null);
  const fromUserName = fromUser && formatDisplayName(fromUser);
  const isMissed = status === "incoming";
  const entry: CallLogEntry = {
    type: isMissed ? "missed" : "ended",
    dialogId,
    ownerId,
    // Whoever leaves a call that goes on may join it again.
    id: (isMissed
      ? [dialogId, callId ?? endedAt, "missed"]
      : [dialogId, callId, startedAt, "ended"]
    ).join(":"),
    fromUserId,
    fromUserName,
    ...(!isMissed && { startedAt }),
    endedAt,
  };
  emitCallLog(entry);
  storeCallLog(entry);
  if (isMissed) void showMissedCallNotification({ dialogId, fromUser, callType: type });
}
