import {
  isTelemetryEnabled,
  sendTelemetry,
  type TelemetryEvent,
} from "../../../core/log/telemetry";
import { toText } from "../../../core/toText";

/** When each report was last sent, by its key. Belongs to the voice session's owner. */
export type SentReports = Map<string, number>;

const TELEMETRY_META_MAX = 300;

const DEDUPE_MS = 5000;
const MAX_KEYS = 200;
const MAX_ITEMS = 8;

interface VoiceReport {
  source: TelemetryEvent["source"];
  type?: TelemetryEvent["type"];
  event: string;
  meta?: Record<string, unknown>;
  level?: TelemetryEvent["level"];
  /** Without it every report is sent. */
  dedupeRef?: SentReports | null;
  /** Else source, event, session and scope make the key. */
  dedupeKey?: string | null;
  dedupeMs?: number;
}

/** Tells the service how the voice engine fares on this machine. Never disturbs the caller. */
export function reportVoiceRuntimeTelemetry({
  source,
  type = "voice_runtime_event",
  event,
  meta = {},
  level = "info",
  dedupeRef = null,
  dedupeKey = null,
  dedupeMs = DEDUPE_MS,
}: VoiceReport): void {
  if (typeof window === "undefined" || !source || !event || !isTelemetryEnabled()) {
    return;
  }
  const scope = [meta.voiceSessionId, meta.scopeId].map((id) => toText(id ?? "x"));
  const key = dedupeKey || [source, event, ...scope].join("|");
  if (dedupeRef && dedupeMs > 0 && !noteReport(dedupeRef, key, dedupeMs)) {
    return;
  }
  void sendTelemetry({
    level,
    source,
    type,
    message: event,
    meta: safeMetaValue(meta) as Record<string, unknown>,
    url: window.location.href,
    userAgent: navigator.userAgent,
  });
}

/** False when the same was reported a moment ago. */
function noteReport(reports: SentReports, key: string, windowMs: number): boolean {
  const now = Date.now();
  if (now - (reports.get(key) ?? -Infinity) < windowMs) {
    return false;
  }
  reports.set(key, now);
  if (reports.size > MAX_KEYS) {
    reports.delete(reports.keys().next().value!);
  }
  return true;
}

/** Short texts and lists, and numbers that can be written as JSON. */
function safeMetaValue(value: unknown): unknown {
  switch (typeof value) {
    case "undefined":
      return null;
    case "number":
      return Number.isFinite(value) ? value : null;
    case "boolean":
      return value;
    case "object":
      if (value === null) {
        return null;
      }
      return Array.isArray(value)
        ? value.slice(0, MAX_ITEMS).map(safeMetaValue)
        : Object.fromEntries(
            Object.entries(value).map(([name, field]) => [name, safeMetaValue(field)]),
          );
    default:
      return toText(value).slice(0, TELEMETRY_META_MAX);
  }
}
