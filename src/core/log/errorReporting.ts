/*
 * Listens for errors and rejections that nobody caught. Each is first offered to the recovery for
 * missing parts, and only what that declines becomes a report. `report` makes a text of the thrown
 * value, drops repeats with the help of `reportedAt`, and passes the rest to `sendTelemetry`. The
 * listeners are never removed, so a flag on the window keeps a second call from adding them again.
 */
import { recoverFromChunkLoadError } from "../lazyImport";
import { toText } from "../toText";
import type { TelemetryEvent } from "./telemetry";
import { sendTelemetry } from "./telemetry";

declare global {
  interface Window {
    __vl_error_reporting?: boolean;
  }
}

const MAX_STACK = 4000;
/** The same error is reported once in this time. */
const DEDUPE_WINDOW_MS = 30_000;

const reportedAt = new Map<string, number>();

/** Reports uncaught errors as long as the page lives. The user can switch the reports off. */
export function initErrorReporting(): void {
  if (window.__vl_error_reporting) {
    return;
  }
  window.__vl_error_reporting = true;

  window.addEventListener("error", (event) => {
    // Some events carry no error object; the message is then all there is to tell.
    const error: unknown = event.error ?? event.message;
    if (recoverFromChunkLoadError(error, "window-error")) {
      // The page is about to reload, so the browser need not print the error as uncaught, and no
      // report is sent.
      event.preventDefault();
      return;
    }
    report("ui_error", error);
  });

  window.addEventListener("unhandledrejection", (event) => {
    if (recoverFromChunkLoadError(event.reason, "unhandled-rejection")) {
      event.preventDefault();
      return;
    }
    report("unhandled_promise", event.reason);
  });
}

function report(type: "ui_error" | "unhandled_promise", error: unknown): void {
  const { message, stack } = normalizeError(error);
  // Holds the whole stack, not the shortened one, so equal messages from different places are
  // reported separately.
  const key = `${type}|${message}|${stack ?? ""}`;
  const now = Date.now();
  // For a key not seen before the difference is Infinity, so a first report passes.
  if (now - (reportedAt.get(key) ?? -Infinity) < DEDUPE_WINDOW_MS) {
    return;
  }
  // Noted before sending and only for reports that pass, so an error that keeps repeating is told
  // again every 30 seconds.
  reportedAt.set(key, now);

  // `stack` is left out altogether when there is none, as with a thrown string.
  const event: TelemetryEvent = {
    level: "error",
    source: "ui",
    type,
    message,
    ...(stack ? { stack: stack.slice(0, MAX_STACK) } : {}),
    url: window.location.href,
    userAgent: navigator.userAgent,
  };
  void sendTelemetry(event);
}

/** A text for any thrown value. */
function normalizeError(error: unknown): { message: string; stack?: string } {
  // Takes in null, 0 and the empty string as well as undefined.
  if (!error) {
    return { message: "Unknown error" };
  }
  if (error instanceof Error) {
    return { message: error.message || "Error", stack: error.stack };
  }
  if (typeof error === "string") {
    return { message: error };
  }
  try {
    // Functions and symbols give undefined here and go to `toText`; circular objects and bigints
    // throw and get there through the `catch`.
    return { message: JSON.stringify(error) ?? toText(error) };
  } catch {
    return { message: toText(error) };
  }
}
