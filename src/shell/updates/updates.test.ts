/*
 * Runs the update store against the Android shell in memory and checks what a user would get: the
 * banner, the notices and the opened installer. A test first puts up the shell and then calls
 * started, because the shell is looked up at the start. Checks go on in the background, so the
 * tests poll with vi.waitFor before they look at results. The last two tests need no store and
 * only check how amounts are written.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { anAndroidShell } from "./anAndroidShell.testing";
import { resolveAndroidDownloadBaseUrl } from "./androidRelease";
import { chooseBanner, formatBytes, getAndroidProgressLabel } from "./banner";
import { createUpdates } from "./updates";

/**
 * Code 42 is above the shell's build 41 and the packageName equals its id, so a check offers this
 * release.
 */
const RELEASE = { version: "1.3.0", versionCode: 42, file: "app.apk", packageName: "app.velmora" };

/**
 * Set by started, so that afterEach can end the run even when a test fails halfway.
 */
let stop = (): void => {};

function started() {
  const notify = vi.fn<Parameters<typeof createUpdates>[0]>();
  const store = createUpdates(notify);
  const updates = store.getState();
  stop = updates.start();
  // The spread copies the state from before the start, so its data fields grow stale; banner reads
  // the store anew at each call.
  return { ...updates, notify, store, banner: () => chooseBanner(store.getState()) };
}

beforeEach(() => {
  stop = () => {};
});

afterEach(() => {
  stop();
  // Otherwise the next test could find this one's shell.
  delete window.velmoraAndroid;
});

test("a release is announced once, and a dismissed one stays hidden until the next", async () => {
  const shell = anAndroidShell(RELEASE);
  const { banner, dismiss, notify } = started();
  await vi.waitFor(() => expect(banner()?.subtitle).toBe("v1.3.0 • сейчас v1.2.0"));
  dismiss();
  expect(banner()).toBeNull();

  shell.returnToForeground();
  shell.returnToForeground();
  // The second return meets a running check and is ignored. That makes two feed downloads: one at
  // the start, one here.
  await vi.waitFor(() => expect(shell.downloads).toHaveLength(2));
  expect(banner()).toBeNull();

  shell.given.feed = { ...RELEASE, versionCode: 43 };
  // Returns to the foreground at each try, since a return during a running check is dropped.
  await vi.waitFor(() => {
    shell.returnToForeground();
    expect(banner()?.status).toBe("available");
  });
  expect(notify.mock.calls.map(([notice]) => notice.collapseKey)).toEqual([
    "android-update:42",
    "android-update:43",
  ]);
});

test("the package is fetched with its progress and handed to the installer", async () => {
  const shell = anAndroidShell(RELEASE);
  const { handleAndroidDownload, banner } = started();
  await vi.waitFor(() => expect(banner()?.status).toBe("available"));

  const address = `${resolveAndroidDownloadBaseUrl()}/downloads/android/app.apk`;
  const labels: unknown[] = [];
  // getPackage runs within the transfer, when the progress listener is registered, so each report
  // shows in the banner at once.
  shell.getPackage.mockImplementation(async () => {
    const size = { kind: "download", bytes: 1024 * 1024, contentLength: 2.5 * 1024 * 1024 };
    // The first report has a foreign address and leaves the label at 0%. The second has no usable
    // length and shows only the amount. The third gives 1 MB of 2.5 MB, or 40%.
    for (const report of [
      { ...size, address: "https://other.test/" },
      { ...size, address, contentLength: 0 },
      { ...size, address },
    ]) {
      shell.report(report);
      labels.push(banner());
    }
  });
  const downloading = handleAndroidDownload();
  // The first call sets the status to downloading before it waits for anything, so this one finds
  // it busy and returns without a second download.
  await handleAndroidDownload();
  await downloading;

  expect(labels).toMatchObject([
    { progressLabel: "0%" },
    { progressLabel: "1.00 MB" },
    { progressLabel: "40% • 1.00 MB / 2.50 MB" },
  ]);
  expect(shell.downloads.filter((download) => download.address === address)).toHaveLength(1);
  expect(shell.open.mock.lastCall?.[0]).toBe("data:updates/android/apk/app.apk");
  expect(banner()).toBeNull();
  stop();
  // The foreground listener is removed in a promise after stop, so the count reaches 0 a little
  // later.
  await vi.waitFor(() => expect(shell.listeners()).toBe(0));
});

test("a refused installer is told in words and can be tried again", async () => {
  const shell = anAndroidShell(RELEASE);
  const { handleAndroidDownload, banner } = started();
  await vi.waitFor(() => expect(banner()?.status).toBe("available"));
  // There is no message here, so the code alone has to lead to the right words. Only the first
  // opening fails.
  shell.open.mockRejectedValueOnce({ code: "OS-PLUG-FLVI-0008" });
  await handleAndroidDownload();
  expect(banner()).toMatchObject({
    status: "error",
    subtitle: expect.stringContaining("Разрешите установку APK из Velmora"),
  });
  // The error state still holds the release, so pressing again fetches the package anew and opens
  // it.
  await handleAndroidDownload();
  expect(shell.open).toHaveBeenCalledTimes(2);
  expect(banner()).toBeNull();
});

test("nobody hears of a feed that is not for this app or can't be read", async () => {
  const shell = anAndroidShell({ ...RELEASE, packageName: "another.app" });
  const { runAndroidCheck, store, notify } = started();
  await vi.waitFor(() => expect(shell.downloads).toHaveLength(1));
  // With neither downloadUrl nor file there is no address, and the check throws.
  shell.given.feed = { version: "9" };
  // A check asked for while the first one runs returns at once, so it is repeated until the second
  // download is seen.
  await vi.waitFor(async () => {
    await runAndroidCheck();
    expect(shell.downloads).toHaveLength(2);
  });
  expect(store.getState().android).toBeNull();
  expect(notify).not.toHaveBeenCalled();
});

test("whoever has signed out meanwhile is not asked to install", async () => {
  const shell = anAndroidShell(RELEASE);
  const { handleAndroidDownload, banner } = started();
  await vi.waitFor(() => expect(banner()?.status).toBe("available"));
  // The run ends while the package is under way; the finished download then belongs to an old run
  // and is dropped before the installer opens.
  shell.getPackage.mockImplementation(async () => stop());
  await handleAndroidDownload();
  expect(shell.open).not.toHaveBeenCalled();
  expect(banner()).toBeNull();
});

// The rows cover each number of decimals and the largest unit, beyond which the number just grows.
test.each([
  [0, ""],
  [512, "512 B"],
  [1536, "1.50 KB"],
  [10 * 1024 ** 2, "10.0 MB"],
  [150 * 1024 ** 2, "150 MB"],
  [2048 * 1024 ** 3, "2048 GB"],
  [undefined, ""],
])("%j bytes are written %j", (bytes, text) => {
  expect(formatBytes(bytes)).toBe(text);
});

test("progress is told as far as it is known", () => {
  const megabyte = 1024 ** 2;
  expect(
    getAndroidProgressLabel({ transferredBytes: 1.5 * megabyte, totalBytes: null, percent: null }),
  ).toBe("1.50 MB");
  expect(getAndroidProgressLabel(null)).toBe("");
});
