import { sendTelemetry } from "../log/telemetry";
import { storedPreference } from "../storedPreference";

declare global {
  interface Window {
    __vl_ui_diagnostics?: boolean;
  }
}

interface ScriptHeap {
  usedJSHeapSize: number;
  totalJSHeapSize: number;
  jsHeapSizeLimit: number;
}

const SNAPSHOT_INTERVAL_MS = 30_000;
const MEASURE_MS = 1000;

/** Developers switch the reports on by hand. */
const diagnosticsSwitch = storedPreference({ key: "diag", parse: (stored) => stored === "1" });

/** Reports the page's frame rate and script memory every half minute, for the page's life. */
export function startUiDiagnostics(): void {
  if (!diagnosticsSwitch.read() || window.__vl_ui_diagnostics) {
    return;
  }
  window.__vl_ui_diagnostics = true;

  const readFps = startFrameMeter();
  window.setInterval(() => {
    void sendTelemetry({
      level: "info",
      source: "ui",
      type: "ui_perf",
      message: "ui perf snapshot",
      meta: { fps: readFps(), memory: readScriptHeap(), visibility: document.visibilityState },
      url: window.location.href,
      userAgent: navigator.userAgent,
    });
  }, SNAPSHOT_INTERVAL_MS);
}

/** Counts display frames; the returned function gives the last full second's rate. */
function startFrameMeter(): () => number {
  let frames = 0;
  let measuredAt = performance.now();
  let fps = 0;

  const onFrame = (): void => {
    frames += 1;
    const elapsed = performance.now() - measuredAt;
    if (elapsed >= MEASURE_MS) {
      fps = Math.round((frames * 1000) / elapsed);
      frames = 0;
      measuredAt = performance.now();
    }
    window.requestAnimationFrame(onFrame);
  };
  window.requestAnimationFrame(onFrame);
  return () => fps;
}

/** Only some browsers tell. */
function readScriptHeap(): ScriptHeap | null {
  const { memory } = performance as Performance & { memory?: ScriptHeap };
  return memory
    ? {
        usedJSHeapSize: memory.usedJSHeapSize,
        totalJSHeapSize: memory.totalJSHeapSize,
        jsHeapSizeLimit: memory.jsHeapSizeLimit,
      }
    : null;
}
