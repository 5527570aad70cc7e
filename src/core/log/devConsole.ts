/*
 * Runs the start of logging as one sequence. The facts about the build are awaited first, because
 * the build line and the capability lines are both made from them. In between, the page subscribes
 * to the shell's entries and hands it the filter settings. Without a shell the defaults stand in
 * for its facts, and the page still writes its own lines.
 */
import type { DesktopRuntimeInfo } from "../desktopShell";
import { askShell, desktopShell } from "../desktopShell";
import { errorText } from "../toText";
import { createDevLogger, runtimeLogger, writeDevLog } from "./devLog";
import { readDevLogSettings } from "./devLogSettings";

declare global {
  interface Window {
    __vl_dev_console_bootstrapped?: boolean;
  }
}

const desktopRuntimeLogger = createDevLogger("DesktopRuntime");

/** Joins the page's log with the desktop shell's and writes what build runs where; once per page. */
export async function initDevConsole(): Promise<void> {
  if (typeof window === "undefined" || window.__vl_dev_console_bootstrapped) {
    return;
  }
  // Set before the first `await`, so that a second call returns even while the first is still
  // waiting for the shell.
  window.__vl_dev_console_bootstrapped = true;

  const runtimeInfo = await resolveRuntimeInfo();
  relayShellEntries();
  await askShell((shell) => shell.setDevLogConfig?.(readDevLogSettings()));
  logBuildInfo(runtimeInfo);
  logDesktopCapabilities(runtimeInfo);
  createDevLogger("Routing/Bootstrap").info(`Renderer bootstrapped at ${window.location.href}`);
}

async function resolveRuntimeInfo(): Promise<DesktopRuntimeInfo> {
  const shell = desktopShell();
  const defaults: DesktopRuntimeInfo = {
    desktop: Boolean(shell?.isDesktop),
    releaseChannel: "stable",
    version: "web",
    buildNumber: "web",
    buildHash: "web",
  };
  try {
    // What the shell tells wins over the defaults, and spreading undefined adds nothing, so a
    // browser keeps them all. The `await` has to stand inside the `try`, or a rejection would
    // escape the `catch`.
    return { ...defaults, ...(await shell?.getRuntimeInfo?.()) };
  } catch (error) {
    desktopRuntimeLogger.warn("Failed to resolve runtime info.", {
      error: errorText(error) || "unknown",
    });
    return defaults;
  }
}

function relayShellEntries(): void {
  try {
    desktopShell()?.onDevLog?.((entry) => {
      // The shell wrote these itself. Sent back, they would come here again, without end.
      writeDevLog(entry.level, entry.scope || "DesktopMain", entry.message, entry.meta, {
        forwardToDesktop: false,
      });
    });
  } catch {
    // The page's own log works without the shell's.
  }
}

function logBuildInfo(info: DesktopRuntimeInfo): void {
  // A field that the shell sends empty has replaced its default by now, hence `||` and a second
  // fallback. An empty `buildHash` is shown as "local-dev", while a missing one is still "web"
  // from the defaults.
  const channel = info.releaseChannel || "stable";
  const build = info.buildNumber || "local";
  const version = info.version || "web";
  const hash = info.buildHash || "local-dev";
  runtimeLogger.event(
    "BUILD INFO",
    `Release Channel: ${channel}, Build Number: ${build}, Version: ${version}, Version Hash: ${hash}`,
  );

  const { frameworkVersion, engineVersion, runtimeVersion } = info;
  // One known version is enough for the line: with only engine "140" it reads "Framework n/a,
  // Engine 140, Runtime n/a". A browser, which knows none, writes no such line.
  if (frameworkVersion || engineVersion || runtimeVersion) {
    desktopRuntimeLogger.info(
      `Framework ${frameworkVersion || "n/a"}, Engine ${engineVersion || "n/a"}, Runtime ${runtimeVersion || "n/a"}`,
    );
  }
}

function logDesktopCapabilities(info: DesktopRuntimeInfo): void {
  if (!info.desktop) {
    return;
  }
  // A shell that tells no capabilities counts as having neither, and both lines are written all
  // the same.
  const { setMemoryInformation, getLastCrash } = info.capabilities ?? {};
  createDevLogger("ProcessUtilsDesktop").info(
    setMemoryInformation
      ? "setMemoryInformation available."
      : "setMemoryInformation not available.",
  );
  createDevLogger("AppCrashedFatalReport").info(
    getLastCrash ? "getLastCrash available." : "getLastCrash not supported.",
  );
}
