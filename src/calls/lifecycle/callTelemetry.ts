/*
 * Turns a step of a direct call into a telemetry report that carries the call's state. The
 * returned reporter reads the store at the moment of each report, takes the usual level and quiet
 * time from the table, and lets the caller override or add details. A step must therefore be
 * reported before the state is reset: `closeCall` sends "call_closed" first and only then begins
 * the idle state.
 */
import { toId } from "../../core/recordFields";
import type { TelemetryEvent } from "../../core/log/telemetry";
import { errorText, toText } from "../../core/toText";
import { reportVoiceRuntimeTelemetry } from "../../voice/session/line/voiceTelemetry";
import type { DmCallStore } from "../dmCallStore";

const SECOND = 1000;

/** How loud each step is reported, and for how long the same step of the same call is not reported again. */
const EVENTS = {
  outgoing_start_skipped: ["warn", 3 * SECOND],
  outgoing_redirected_to_accept: ["info", 1.5 * SECOND],
  outgoing_start_requested: ["info", 0.8 * SECOND],
  outgoing_start_succeeded: ["info", SECOND],
  outgoing_start_failed: ["error", 3 * SECOND],
  outgoing_timeout: ["warn", 3 * SECOND],
  incoming_invite_received: ["info", 0.8 * SECOND],
  incoming_invite_ignored_busy: ["info", 1.2 * SECOND],
  incoming_invite_rejected_forbidden: ["warn", 3 * SECOND],
  incoming_accept_requested: ["info", SECOND],
  incoming_accept_succeeded: ["info", SECOND],
  incoming_accept_failed: ["error", 3 * SECOND],
  incoming_rejected_local: ["warn", SECOND],
  remote_accept: ["info", 1.2 * SECOND],
  remote_reject: ["warn", 1.2 * SECOND],
  remote_end: ["warn", 1.2 * SECOND],
  call_connected: ["info", 1.5 * SECOND],
  call_closed: ["info", 1.2 * SECOND],
  solo_room_timeout: ["warn", 3 * SECOND],
  camera_start_failed: ["error", 5 * SECOND],
  screen_share_started: ["info", 1.2 * SECOND],
  screen_share_stopped: ["info", 1.2 * SECOND],
  screen_share_failed: ["error", 3 * SECOND],
  voice_join_failed: ["error", 3 * SECOND],
  voice_session_ready: ["info", 2 * SECOND],
  transport_unstable: ["warn", 10 * SECOND],
  transport_recovered: ["info", 5 * SECOND],
  reconnect_started: ["warn", 3 * SECOND],
  reconnect_succeeded: ["info", 3 * SECOND],
  reconnect_failed: ["error", 5 * SECOND],
  dm_voice_migrate_received: ["info", 3 * SECOND],
  dm_voice_migrate_applied: ["info", 3 * SECOND],
  dm_voice_migrate_failed: ["error", 4 * SECOND],
  quality_snapshot: ["info", 0],
} as const satisfies Record<string, readonly [TelemetryEvent["level"], number]>;

/**
 * Derived from the table, so a new step needs a row there, and a misspelt one does not compile.
 */
export type DmCallEvent = keyof typeof EVENTS;

export interface DmCallReport {
  /**
   * Replaces the table's level for one report: `closeCall` raises "call_closed" to "warn" after a
   * remote end or reject.
   */
  readonly level?: TelemetryEvent["level"];
  /** Tells reports of one step apart that must not silence each other. */
  readonly about?: string;
  readonly error?: unknown;
  /**
   * `dialogId` and `callId` given here win over the store's, which a busy call needs to report
   * somebody else's invitation. `status`, `type` and `userId` are always overwritten.
   */
  readonly meta?: Readonly<Record<string, unknown>>;
}

export type ReportDmCall = (event: DmCallEvent, report?: DmCallReport) => void;

/** Tells the service how calls fare on this machine, with the call as it stands at that moment. */
export function callTelemetry(store: DmCallStore, ownId: () => number | null): ReportDmCall {
  // Lives as long as the reporter and goes along with each report, so that a repeat can be
  // recognised.
  const sent = new Map<string, number>();
  return (event, { level, about, error, meta = {} } = {}) => {
    const { callState } = store.getState();
    // Null counts as not given here, and the current call's value is taken instead.
    const dialogId = toId(meta.dialogId ?? callState.dialogId);
    const callId = toText(meta.callId ?? callState.callId) || null;
    const [usualLevel, dedupeMs] = EVENTS[event];
    // In the key below a missing part leaves its place empty: dialog 7 and call "a" give
    // "call_connected|7|a|", and closing with "local" gives "call_closed|7|a|local".
    reportVoiceRuntimeTelemetry({
      source: "dm_voice",
      type: "dm_voice_event",
      event,
      level: level ?? usualLevel,
      dedupeRef: sent,
      dedupeKey: [event, dialogId, callId, about].join("|"),
      dedupeMs,
      meta: {
        ...meta,
        dialogId,
        callId,
        status: callState.status,
        type: callState.type,
        userId: ownId(),
        ...describeError(error),
      },
    });
  };
}

function describeError(error: unknown) {
  if (!error) return { errorName: null, errorMessage: null };
  // Anything can be thrown. Reading `name` from a string or number gives undefined, and null has
  // already returned above.
  const { name } = error as { name?: unknown };
  return { errorName: toText(name) || "Error", errorMessage: errorText(error) || "Error" };
}
