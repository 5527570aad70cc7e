import { isWithin } from "../../../core/clock";
import { toId } from "../../../core/recordFields";

/** From the end of one ICE restart of a transport to the start of the next. */
const VOICE_ICE_RESTART_MIN_INTERVAL_MS = 5000;
/** Failures in a row after which a restart of the transport no longer helps. */
const VOICE_TRANSPORT_RECONNECT_THRESHOLD = 2;

const SLOW_CONNECTIONS = new Set(["slow-2g", "2g", "3g"]);

interface VoiceTransportRecoveryPlan {
  /** For the caller to store with the transport. */
  nextFailures: number;
  shouldRestartIce: boolean;
  /** Create the next transports through a relay only. */
  shouldForceRelay: boolean;
  /** Tear the session down and join again. */
  shouldTriggerReconnect: boolean;
}

interface RecoveryScope {
  /** The voice channel or the dialog. */
  scopeId: unknown;
  /** The session runs and the user has not left it. */
  sessionEligible?: boolean;
}

function isVoiceTransportFailureState(state: unknown): boolean {
  return state === "failed" || state === "disconnected";
}

export function resolveVoiceTransportRecoveryPlan({
  state,
  currentFailures = 0,
}: {
  state: unknown;
  currentFailures?: number;
}): VoiceTransportRecoveryPlan {
  const hasFailed = isVoiceTransportFailureState(state);
  const failures = (Number.isFinite(currentFailures) ? currentFailures : 0) + (hasFailed ? 1 : 0);
  const isHopeless = hasFailed && failures >= VOICE_TRANSPORT_RECONNECT_THRESHOLD;
  return {
    nextFailures: state === "connected" ? 0 : failures,
    shouldRestartIce: hasFailed,
    shouldForceRelay: isHopeless,
    shouldTriggerReconnect: isHopeless,
  };
}

export function shouldAttemptVoiceIceRestart({
  transportId,
  scopeId,
  sessionEligible = false,
  inFlight = false,
  lastAt = 0,
  now = Date.now(),
}: RecoveryScope & {
  transportId: unknown;
  inFlight?: boolean;
  /** The end of the last attempt. */
  lastAt?: number;
  now?: number;
}): boolean {
  const isDue = !isWithin(VOICE_ICE_RESTART_MIN_INTERVAL_MS, lastAt, now);
  return Boolean(transportId && scopeId) && sessionEligible && !inFlight && isDue;
}

export function shouldRunVoiceTransportRecovery({
  scopeId,
  sessionEligible = false,
}: RecoveryScope): boolean {
  return sessionEligible && toId(scopeId) !== null;
}

/** One reconnect at a time: two transports often fail together. */
export function shouldTriggerVoiceReconnect({
  scopeId,
  sessionEligible = false,
  reconnectPending = false,
}: RecoveryScope & { reconnectPending?: boolean }): boolean {
  return Boolean(scopeId) && sessionEligible && !reconnectPending;
}

/** Slow and metered networks connect more surely through a relay. */
export function shouldForceRelayForVoiceConnection({
  effectiveType = "",
  saveData = false,
}: {
  effectiveType?: string | null;
  saveData?: boolean | null;
}): boolean {
  return saveData === true || SLOW_CONNECTIONS.has((effectiveType ?? "").toLowerCase());
}
