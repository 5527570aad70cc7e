import type { Page } from "@playwright/test";

/** What the page asked of the shell: the member's name and its arguments. */
export type ShellCall = [name: string, ...given: unknown[]];

export interface StandInShell {
  /** The calls of these members so far, in their order. */
  calls(...names: string[]): Promise<ShellCall[]>;
  /** Reports something to whoever has subscribed: `tell("onWindowState", { maximized: true })`. */
  tell(subscription: string, report: unknown): Promise<void>;
}

/**
 * Puts a desktop shell around the page. It notes every call, and answers as told: `{ getAppVersion:
 * "2.1.0" }`. A call answered with "refuse" fails.
 */
export async function inDesktopShell(
  page: Page,
  answers: Record<string, unknown> = {},
): Promise<StandInShell> {
  await page.addInitScript((given: Record<string, unknown>) => {
    const calls: ShellCall[] = [];
    const listeners = new Map<string, Set<(report: unknown) => void>>();
    const member = (name: string) => {
      if (!name.startsWith("on")) {
        return async (...args: unknown[]) => {
          calls.push([name, ...args]);
          if (given[name] === "refuse") throw new Error("refused");
          return given[name];
        };
      }
      const heard = new Set<(report: unknown) => void>();
      listeners.set(name, heard);
      return (listener: (report: unknown) => void) => {
        calls.push([name]);
        heard.add(listener);
        return () => {
          calls.push([`${name} ended`]);
          heard.delete(listener);
        };
      };
    };
    const members = (...names: string[]) => Object.fromEntries(names.map((n) => [n, member(n)]));
    Object.assign(window, {
      velmoraDesktop: {
        isDesktop: true,
        ...members("getAppVersion", "getRuntimeInfo"),
        ...members("onDevLog", "setDevLogConfig", "writeDevLog"),
        ...members("onWindowState", "getWindowState", "setWindowTitle"),
        windowControls: members("minimize", "toggleMaximize", "close"),
        ...members("showNotification", "onNotificationClick"),
        ...members("setGameActivityConfig", "onGameActivity", "setAdminAccess"),
        ...members("onUpdateStatus", "getUpdateStatus", "checkForUpdates", "installUpdate"),
      },
      standInShell: {
        calls,
        tell: (name: string, report: unknown) => listeners.get(name)?.forEach((one) => one(report)),
      },
    });
  }, answers);

  return {
    calls: (...names) =>
      page.evaluate(
        (wanted) => window.standInShell.calls.filter(([name]) => wanted.includes(name)),
        names,
      ),
    tell: (subscription, report) =>
      page.evaluate(([name, given]) => window.standInShell.tell(name, given), [
        subscription,
        report,
      ] as const),
  };
}

declare global {
  interface Window {
    standInShell: { calls: ShellCall[]; tell(name: string, report: unknown): void };
  }
}
