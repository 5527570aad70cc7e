/*
 * Puts an Android shell that lives in memory on window.velmoraAndroid, so that tests can run the
 * update code without a device. A download whose target ends in latest.json stores the feed as
 * JSON under the "folder:path" key that getAddress gives, and readText finds it there. A download
 * to another target stores nothing and waits for getPackage, which a test can replace. The
 * returned functions send progress and foreground events to the listeners and count how many are
 * still registered.
 */
import { vi } from "vitest";
import type { AndroidShell, ShellDownload, ShellDownloadReport } from "../../core/androidShell";

/** Puts an Android shell around the page, with a feed that the test may change. */
export function anAndroidShell(feed: object) {
  const files = new Map<string, string>();
  const progress = new Set<(report: ShellDownloadReport) => void>();
  const foreground = new Set<() => void>();
  const subscribe = async <T>(callbacks: Set<T>, callback: T) => {
    callbacks.add(callback);
    return { remove: async () => callbacks.delete(callback) };
  };

  // Read anew at each feed download, so a test changes the feed by setting given.feed.
  const given = { feed };
  const downloads: ShellDownload[] = [];
  const getPackage = vi.fn<() => Promise<void>>(async () => undefined);
  const open = vi.fn<AndroidShell["opener"]["open"]>(async () => undefined);

  window.velmoraAndroid = {
    isNative: true,
    platform: "android",
    app: {
      getInfo: async () => ({ id: "app.velmora", version: "1.2.0", build: "41" }),
      onForeground: async (callback) => subscribe(foreground, callback),
    },
    files: {
      // Rejects on each call, so the code under test has to get by when the folder can't be made.
      makeFolder: async () => Promise.reject(new Error("exists")),
      delete: async (folder, path) => {
        if (!files.delete(`${folder}:${path}`)) throw new Error("missing");
      },
      getAddress: async (folder, path) => `${folder}:${path}`,
      readText: async (folder, path) => files.get(`${folder}:${path}`),
    },
    transfer: {
      onProgress: async (callback) => subscribe(progress, callback),
      async download(download) {
        downloads.push(download);
        if (download.target.endsWith("latest.json")) {
          files.set(download.target, JSON.stringify(given.feed));
          return {};
        }
        await getPackage();
        return { path: download.target };
      },
    },
    opener: { open },
  };

  return {
    given,
    downloads,
    getPackage,
    open,
    listeners: () => progress.size + foreground.size,
    report: (report: ShellDownloadReport) => progress.forEach((listener) => listener(report)),
    returnToForeground: () => foreground.forEach((listener) => listener()),
  };
}
