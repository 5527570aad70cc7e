/*
 * Decides whether an order of the service to move, end or migrate concerns the session in hand,
 * and turns it into a plan with its gaps filled. Nothing here acts or keeps state: callers pass in
 * the current room, session and sequence number, and carry out the plan themselves. The room and
 * the voice session's id are checked for all three kinds of order.
 */
import type { Id } from "../../../core/records";
import { toText } from "../../../core/toText";
import { normalizeSocketBaseUrl } from "../joining/voiceNodeAddress";
import { hasVoiceSessionMismatch } from "../joining/voiceSessionId";

/** An event of the service; a null plan below always means that the session in hand ignores it. */
type Payload = Readonly<Record<string, unknown>> | null | undefined;

/** The field that names the room: a guild's voice channel or a call's dialog. */
export type VoiceScopeKey = "channelId" | "dialogId";

export interface VoiceMovePlan {
  /**
   * A positive number that differs from the current channel.
   */
  targetChannelId: Id;
  targetGuildId: Id | null;
  /** Until the real one is known. */
  channelName: string;
  reasonMessage: string;
}

interface VoiceEndPlan {
  reason: string;
  /**
   * Null when neither the order nor the session names a call.
   */
  callId: string | null;
}

interface VoiceMigrationPlan {
  reason: "manual_admin" | "optimal_region";
  targetWsUrl: string;
  /** For the caller to store before it acts. */
  nextSeq: number;
}

interface Scope {
  payload: Payload;
  scopeKey: VoiceScopeKey;
  scopeId: unknown;
  activeVoiceSessionId?: unknown;
  activeCallId?: unknown;
}

export function resolveVoiceMovePlan({
  payload,
  currentChannelId,
  activeVoiceSessionId = null,
  fallbackGuildId = null,
  fallbackChannelName = "voice",
}: {
  payload: Payload;
  currentChannelId: unknown;
  activeVoiceSessionId?: unknown;
  fallbackGuildId?: unknown;
  fallbackChannelName?: string | null;
}): VoiceMovePlan | null {
  if (!isInScope(payload, "channelId", currentChannelId)) {
    return null;
  }
  // The second name counts only when the first is null or undefined. Without either, Number gives
  // NaN or 0, and the order is ignored below.
  const targetChannelId = Number(payload?.targetChannelId ?? payload?.toChannelId);
  if (
    !(Number.isFinite(targetChannelId) && targetChannelId > 0) ||
    targetChannelId === Number(currentChannelId) ||
    hasVoiceSessionMismatch({
      activeVoiceSessionId,
      payloadVoiceSessionId: payload?.voiceSessionId,
    })
  ) {
    return null;
  }
  // Here || also passes over NaN and 0: a guildId of "abc" with a fallback of 7 gives 7.
  return {
    targetChannelId,
    targetGuildId: Number(payload?.guildId) || Number(fallbackGuildId) || null,
    channelName:
      toText(payload?.targetChannelName) ||
      toText(payload?.toChannelName) ||
      fallbackChannelName ||
      "voice",
    reasonMessage: toText(payload?.reason) || "Вас переместили в другой голосовой канал.",
  };
}

export function resolveVoiceEndPlan({
  requireVoiceSession = false,
  ...scope
}: Scope & { requireVoiceSession?: boolean }): VoiceEndPlan | null {
  if (!isForSession(scope, requireVoiceSession)) {
    return null;
  }
  const { payload, activeCallId } = scope;
  return {
    reason: toText(payload?.reason) || "ended",
    callId: toText(payload?.callId ?? activeCallId) || null,
  };
}

/**
 * An order must fit the session, carry one of the two known reasons and name an address other than
 * the active one; failing one of these, it gives null.
 */
export function resolveVoiceMigrationPlan({
  activeSocketUrl = "",
  lastSeq = 0,
  ...scope
}: Scope & { activeSocketUrl?: string | null; lastSeq?: number }): VoiceMigrationPlan | null {
  const { payload, scopeKey } = scope;
  const reason = getVoiceMigrationReason(payload);
  const targetWsUrl = toText(payload?.wsUrl).trim();
  if (
    // A call's order names its session; what names none is of an earlier one.
    !isForSession(scope, scopeKey === "dialogId") ||
    (reason !== "manual_admin" && reason !== "optimal_region") ||
    !targetWsUrl ||
    normalizeVoiceSocketUrl(targetWsUrl) === normalizeVoiceSocketUrl(activeSocketUrl)
  ) {
    return null;
  }
  // Numbers must grow: with lastSeq at 7, orders 6 and 7 are refused and 8 is taken and becomes
  // nextSeq. An order without a positive number passes and leaves 7 in place.
  const seq = Number(payload?.seq);
  const isNumbered = Number.isFinite(seq) && seq > 0;
  return isNumbered && seq <= lastSeq
    ? null
    : { reason, targetWsUrl, nextSeq: isNumbered ? seq : lastSeq };
}

/**
 * reasonCode goes before reason, and " Manual_Admin " counts as "manual_admin".
 */
function getVoiceMigrationReason(payload: Payload): string {
  return toText(payload?.reasonCode || payload?.reason)
    .trim()
    .toLowerCase();
}

/**
 * Both addresses of the comparison go through here, so blanks around one don't make the active
 * server look like another.
 */
export function normalizeVoiceSocketUrl(value: unknown): string {
  return normalizeSocketBaseUrl(toText(value).trim());
}

/**
 * Call ids are compared only when both sides have one; if either is missing, the room and the
 * voice session decide.
 */
function isForSession(
  { payload, scopeKey, scopeId, activeVoiceSessionId, activeCallId }: Scope,
  requirePayload = false,
): boolean {
  const callId = toText(payload?.callId);
  return (
    isInScope(payload, scopeKey, scopeId) &&
    !hasVoiceSessionMismatch({
      activeVoiceSessionId,
      payloadVoiceSessionId: payload?.voiceSessionId,
      requirePayload,
    }) &&
    (!activeCallId || !callId || callId === toText(activeCallId))
  );
}

/**
 * The id may come as text, so "5" fits 5. The field must be filled first: Number(null) is 0 and
 * would otherwise fit a room id of null.
 */
function isInScope(payload: Payload, key: VoiceScopeKey, id: unknown): boolean {
  return Boolean(payload?.[key]) && Number(payload?.[key]) === Number(id);
}
