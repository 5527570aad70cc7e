import type { DevLogEntry, DevLogSettings } from "./log/devLogEntry";
import type { Id, PresenceActivity } from "./records";

/** Ends a subscription; a shell may give none. */
export type ShellSubscription = (() => void) | undefined;

export interface DesktopRuntimeInfo {
  desktop: boolean;
  releaseChannel: string;
  version: string;
  buildNumber: string;
  buildHash: string;
  frameworkVersion?: string | null;
  engineVersion?: string | null;
  runtimeVersion?: string | null;
  capabilities?: { setMemoryInformation?: boolean; getLastCrash?: boolean } | null;
}

/** A missing flag counts as true for `visible` and `focused`, else as false. */
export interface DesktopWindowState {
  visible?: boolean;
  focused?: boolean;
  minimized?: boolean;
  maximized?: boolean;
  fullscreen?: boolean;
}

export interface DesktopWindowControls {
  minimize?(): Promise<unknown>;
  toggleMaximize?(): Promise<unknown>;
  close?(): Promise<unknown>;
  /** True when the window went full screen. */
  setFullscreen?(fullscreen: boolean): Promise<boolean>;
}

export interface DesktopNotificationRequest {
  title: string;
  body: string;
  /** An image address. */
  icon: string | null;
  tag: string;
  sound: boolean;
  /** Handed back when the notice is clicked. */
  clickPath: string;
}

/** The lists hold one process name a line, `recognized` one "exe|name" a line. */
export interface GameActivityConfig {
  enabled: boolean;
  allowlist: string;
  auto: boolean;
  blocklist: string;
  recognized: string;
  recognizedOnly: boolean;
}

export type CallPromptRequest =
  | {
      source: "dm-call";
      dialogId: Id;
      callId: string | null;
      callType: string;
      title: string;
      name: string;
      subtitle: string;
      avatar: string | null;
    }
  | {
      source: "guild-voice-invite";
      callId: string;
      channelId: Id;
      guildId?: Id | null;
      callType: "audio";
      title: string;
      name: string;
      subtitle: string;
    };

export interface CallPromptAction {
  action: "accept" | "reject";
  source: CallPromptRequest["source"];
  callId?: string | null;
  dialogId?: Id | null;
}

export type DisplaySurface = "screen" | "window";

export interface DisplaySource {
  id: string;
  type?: DisplaySurface | "device";
  name?: string;
  /** In pixels; missing when the shell does not know the size. */
  width?: number | null;
  height?: number | null;
  thumbnail?: string | null;
  appIcon?: string | null;
}

export interface DesktopUpdateStatus {
  /** "ready" and "error" are shown, the others are steps on the way. */
  status?: string;
  info?: { version?: string | null } | null;
  version?: string | null;
}

/** What the desktop shell offers to the page. An older shell lacks members, so each is tested before use. */
export interface DesktopShell {
  isDesktop?: boolean;
  getAppVersion?(): Promise<string>;
  getRuntimeInfo?(): Promise<Partial<DesktopRuntimeInfo>>;

  onDevLog?(callback: (entry: Partial<DevLogEntry>) => void): ShellSubscription;
  setDevLogConfig?(settings: DevLogSettings): Promise<unknown>;
  writeDevLog?(entry: DevLogEntry): Promise<unknown>;

  onWindowState?(callback: (state: DesktopWindowState) => void): ShellSubscription;
  getWindowState?(): Promise<DesktopWindowState>;
  setWindowTitle?(title: string): Promise<unknown>;
  windowControls?: DesktopWindowControls;

  /** Success means that the notice is shown. */
  showNotification?(request: DesktopNotificationRequest): Promise<unknown>;
  onNotificationClick?(callback: (click: { clickPath?: string }) => void): ShellSubscription;

  setGameActivityConfig?(config: GameActivityConfig): Promise<unknown>;
  onGameActivity?(
    callback: (report: { activity?: PresenceActivity | null }) => void,
  ): ShellSubscription;

  setAdminAccess?(isAdmin: boolean): Promise<unknown>;
  setVoiceActive?(state: { source: "dm" | "server"; active: boolean }): Promise<unknown>;

  /** While the shell shows the prompt, the page itself shows none and does not ring. */
  showCallPrompt?(request: CallPromptRequest): Promise<unknown>;
  hideCallPrompt?(): Promise<unknown>;
  onCallAction?(callback: (action: CallPromptAction) => void): ShellSubscription;

  /** Lists windows and screens together. */
  getDisplaySources?(surface: "window"): Promise<DisplaySource[]>;
  getDisplaySource?(
    surface: DisplaySurface,
    sourceId: string,
  ): Promise<DisplaySource | null | undefined>;
  /** The next display capture yields the chosen source. */
  prepareDisplayMedia?(choice: {
    surface: DisplaySurface;
    sourceId: string;
    sourceName: string;
  }): Promise<unknown>;

  onUpdateStatus?(callback: (status: DesktopUpdateStatus | null) => void): ShellSubscription;
  getUpdateStatus?(): Promise<DesktopUpdateStatus | null>;
  checkForUpdates?(): Promise<unknown>;
  /** Restarts the shell into the update. */
  installUpdate?(): Promise<unknown>;
}

declare global {
  interface Window {
    velmoraDesktop?: DesktopShell;
  }
}

/** The shell that hosts the page, or undefined in a browser. */
export function desktopShell(): DesktopShell | undefined {
  return typeof window === "undefined" ? undefined : (window.velmoraDesktop ?? undefined);
}

/**
 * Asks the shell for something the page can do without: gives undefined in a browser, with a shell
 * that lacks the member, and when the call fails.
 *
 *     const state = await askShell((shell) => shell.getWindowState?.());
 */
export async function askShell<T>(
  question: (shell: DesktopShell) => Promise<T> | undefined,
): Promise<T | undefined> {
  const shell = desktopShell();
  if (!shell) {
    return undefined;
  }
  try {
    return await question(shell);
  } catch {
    return undefined;
  }
}
