import { resolveApiBaseUrl } from "../api/baseAddresses";
import { getCookie } from "../api/cookies";
import { storedPreference } from "../storedPreference";
import { maskAddress } from "./maskAddress";

export interface TelemetryEvent {
  level: "info" | "warn" | "error";
  source: "ui" | "guild_voice" | "dm_voice";
  type: "ui_error" | "unhandled_promise" | "ui_perf" | "voice_runtime_event" | "dm_voice_event";
  message: string;
  stack?: string;
  meta?: Record<string, unknown>;
  /** The full address of the page; a secret in it never leaves the page. */
  url: string;
  userAgent: string;
}

const TELEMETRY_URL = `${resolveApiBaseUrl().replace(/\/$/, "")}/telemetry/client`;

/** On unless the user refused. */
export const telemetryOptIn = storedPreference<boolean>({
  key: "telemetryOptIn",
  parse: (stored) => stored !== "0",
  format: (value) => (value ? "1" : "0"),
});

export function isTelemetryEnabled(): boolean {
  return telemetryOptIn.read();
}

/** Callers need not wait for it. It never fails, since a lost report does not matter to the user. */
export async function sendTelemetry(event: TelemetryEvent): Promise<void> {
  if (!event || !isTelemetryEnabled()) {
    return;
  }
  try {
    const csrfToken = getCookie("csrf_token");
    await fetch(TELEMETRY_URL, {
      method: "POST",
      credentials: "include",
      // The request must be completed even when the page is closed right after it.
      keepalive: true,
      headers: {
        "Content-Type": "application/json",
        ...(csrfToken ? { "X-CSRF-Token": csrfToken } : {}),
      },
      body: JSON.stringify(event, maskText),
    });
  } catch {
    // Offline, or the service is away: the report is lost.
  }
}

function maskText(_name: string, value: unknown): unknown {
  return typeof value === "string" ? maskAddress(value) : value;
}
