import { errorText } from "../toText";
import { getSnapshot, mediaLogger, type MediaSnapshot, registerStream } from "./mediaRegistry";

export type { MediaSnapshot } from "./mediaRegistry";

/** What the voice sessions use to leave their marks in the log. */
export interface MediaDiagnostics {
  /** The captures that are live now. */
  snapshot(): MediaSnapshot;
  printSnapshot(label: string, meta?: Record<string, unknown>): MediaSnapshot;
  mark<T>(label: string, meta?: T): T | undefined;
}

declare global {
  interface Window {
    __vlMediaDiag?: MediaDiagnostics;
  }
}

type CaptureMethod = "getUserMedia" | "getDisplayMedia";

let installed = false;

/**
 * Follows every capture of microphone, camera and screen in the dev log, so that one left running
 * can be traced to the code that started it. The results and errors of captures are not changed.
 */
export function startMediaDiagnostics(): void {
  // Browsers leave it out on pages without HTTPS.
  const mediaDevices: MediaDevices | undefined = globalThis.navigator?.mediaDevices;
  if (installed || !mediaDevices) {
    return;
  }
  installed = true;
  patchMediaMethod(mediaDevices, "getUserMedia");
  patchMediaMethod(mediaDevices, "getDisplayMedia");
  window.__vlMediaDiag = { snapshot: getSnapshot, printSnapshot, mark };
  mediaLogger.info("media diagnostics installed");
}

function printSnapshot(label: string, meta: Record<string, unknown> = {}): MediaSnapshot {
  const snapshot = getSnapshot();
  mediaLogger.warn(`snapshot:${label}`, { ...meta, snapshot });
  return snapshot;
}

function mark<T>(label: string, meta?: T): T | undefined {
  mediaLogger.info(`mark:${label}`, meta);
  return meta;
}

function patchMediaMethod(mediaDevices: MediaDevices, method: CaptureMethod): void {
  const capture = mediaDevices[method];
  if (typeof capture !== "function") {
    return;
  }
  mediaDevices[method] = async (...args: Parameters<typeof capture>) => {
    const constraints = args[0] ?? null;
    const requestId = `${method}-${Date.now()}-${Math.random().toString(36).slice(2, 7)}`;
    const stack = compactStack();
    mediaLogger.info(`${method}:start`, { requestId, constraints, stack });

    let stream: MediaStream;
    try {
      stream = await capture.apply(mediaDevices, args);
    } catch (error) {
      mediaLogger.warn(`${method}:error`, {
        requestId,
        constraints,
        stack,
        error: errorText(error) || "unknown",
      });
      throw error;
    }
    try {
      registerStream(stream, method, { requestId, constraints, stack });
      printSnapshot(`${method}:success`, { requestId });
    } catch {
      // A failure to log must not break the capture.
    }
    return stream;
  };
}

/** The callers in one line, without the stack's heading and this function's own frame. */
function compactStack(): string {
  const lines = new Error("capture").stack?.split("\n") ?? [];
  return lines
    .slice(2, 8)
    .map((line) => line.trim())
    .join(" | ");
}
