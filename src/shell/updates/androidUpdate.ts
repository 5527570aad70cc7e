/*
 * Carries a self-update through the bridge that androidShell gives. A check reads the installed
 * build and the feed at the same time and returns both with the verdict; the release from it is
 * then downloaded, and the resulting path goes to the installer. Outside the Android shell a check
 * gives null and opening does nothing, while a download throws. A failed transfer or opening
 * rejects to the caller, who can have the error put into words here.
 */
import { getAndroidUpdateFeedUrl, normalizeAndroidRelease } from "./androidRelease";
import type { AndroidRelease } from "./androidRelease";
import { androidShell } from "../../core/androidShell";
import type { AndroidShell, ShellDownloadReport, ShellFolder } from "../../core/androidShell";
import { parseNumeric, readText } from "./feedFields";
import { hasNewerAndroidRelease } from "./versions";

/** The steps of a self-update: read the feed, fetch the package, hand it to the system's installer. */

const UPDATE_METADATA_FOLDER = "updates/android";
const UPDATE_METADATA_PATH = `${UPDATE_METADATA_FOLDER}/latest.json`;
const UPDATE_APK_DIR = "updates/android/apk";
const APK_MIME_TYPE = "application/vnd.android.package-archive";

/** The installed app. */
export interface AndroidBuild {
  /**
   * Empty when the shell names no id; the comparison with the feed's packageName is then skipped.
   */
  appId: string;
  version: string;
  /**
   * Parsed from the shell's build text, so "41" gives 41 and a text without a leading number gives
   * 0.
   */
  versionCode: number;
}

export interface AndroidUpdateSnapshot {
  current: AndroidBuild | null;
  latest: AndroidRelease | null;
  hasUpdate: boolean;
}

export interface AndroidDownloadProgress {
  transferredBytes: number;
  /** Null while the server doesn't say how much there is. */
  totalBytes: number | null;
  /**
   * A whole number from 0 to 100. It can be set while totalBytes is null: the closing report of a
   * download says 100 even when the release has no size.
   */
  percent: number | null;
}

async function getCurrentAndroidBuild(): Promise<AndroidBuild | null> {
  const info = await androidShell()?.app.getInfo();
  return info
    ? {
        appId: readText(info.id),
        version: readText(info.version),
        versionCode: parseNumeric(info.build),
      }
    : null;
}

async function loadLatestAndroidRelease(): Promise<AndroidRelease | null> {
  const shell = androidShell();
  if (!shell) {
    return null;
  }
  await ensureDirectory(shell, "cache", UPDATE_METADATA_FOLDER);
  // Removes the feed of the last check, so that it isn't read below as the new one if the transfer
  // writes nothing.
  await deleteFileIfExists(shell, "cache", UPDATE_METADATA_PATH);
  await shell.transfer.download({
    address: getAndroidUpdateFeedUrl(),
    target: await shell.files.getAddress("cache", UPDATE_METADATA_PATH),
    connectTimeoutMs: 20_000,
    readTimeoutMs: 20_000,
    reportProgress: false,
  });
  const text = await shell.files.readText("cache", UPDATE_METADATA_PATH);
  // An empty or missing text is read as {}, which has no address and ends in the error below.
  // Broken JSON throws right here.
  const release = normalizeAndroidRelease(JSON.parse(text || "{}"));
  if (!release.downloadUrl) {
    throw new Error("Android update feed is missing downloadUrl");
  }
  return release;
}

export async function checkAndroidUpdate(): Promise<AndroidUpdateSnapshot | null> {
  if (!androidShell()) {
    return null;
  }
  const [current, latest] = await Promise.all([
    getCurrentAndroidBuild(),
    loadLatestAndroidRelease(),
  ]);
  // Only two known and different ids stop the update; a feed without packageName passes.
  if (latest?.packageName && current?.appId && latest.packageName !== current.appId) {
    throw new Error("Android update packageName does not match the installed app");
  }
  return { current, latest, hasUpdate: hasNewerAndroidRelease(current, latest) };
}

/** Gives the path of the stored package. */
export async function downloadAndroidUpdate(
  { file, downloadUrl, size }: AndroidRelease,
  onProgress: (progress: AndroidDownloadProgress) => void,
): Promise<string> {
  const shell = androidShell();
  if (!shell) {
    throw new Error("Android update download is only available inside the Android app");
  }
  // normalizeAndroidRelease leaves no slash in file, so the package lands directly in this folder.
  // A release built in another way has to keep to that.
  const path = `${UPDATE_APK_DIR}/${file}`;
  await ensureDirectory(shell, "data", UPDATE_APK_DIR);
  await deleteFileIfExists(shell, "data", path);
  const target = await shell.files.getAddress("data", path);

  // Registered before the transfer starts, or its first reports would be lost. The listener hears
  // of other transfers too, hence the check of kind and address.
  const listening = await shell.transfer.onProgress((report) => {
    if (report.kind === "download" && report.address === downloadUrl) {
      onProgress(readProgress(report));
    }
  });
  try {
    const stored = await shell.transfer.download({
      address: downloadUrl,
      target,
      connectTimeoutMs: 30_000,
      readTimeoutMs: 300_000,
      headers: { Accept: APK_MIME_TYPE },
      reportProgress: true,
    });
    // The shell's last report may fall short of the end, so a full one closes the download. A size
    // of 0 is passed on as an unknown total.
    onProgress({ transferredBytes: size, totalBytes: size || null, percent: 100 });
    // The shell may leave out the path; the package is then expected at the target it was given.
    return stored.path || target;
  } finally {
    // A listener that stays behind harms nothing, since it looks at the address.
    await listening.remove().catch(() => undefined);
  }
}

export async function openAndroidInstaller(localPath: string): Promise<void> {
  await androidShell()?.opener.open(localPath, APK_MIME_TYPE);
}

/** The words for a failed update; the opener's code says that the system refused the file. */
export function getAndroidErrorMessage(error: unknown): string {
  // Object() turns null and undefined into an empty object, so taking the fields can't throw
  // whatever was rejected.
  const { message, code } = Object(error) as { message?: unknown; code?: unknown };
  const text = readText(message);
  // Compares in lower case, so the words passed in must be lower case too. The errors thrown above
  // are found by "packageName" and "downloadUrl" in their text; rewording them would lose their
  // translation.
  const says = (words: string): boolean => text.toLowerCase().includes(words);
  if (says("could not open document") || readText(code) === "OS-PLUG-FLVI-0008") {
    return "Не удалось открыть установщик Android. Разрешите установку APK из Velmora и повторите попытку.";
  }
  if (says("packagename")) {
    return "На сервере лежит APK с другим packageName. Проверьте release-файл.";
  }
  if (says("downloadurl")) {
    return "В metadata обновления отсутствует ссылка на APK.";
  }
  return text || "Не удалось скачать или открыть обновление.";
}

function readProgress({ bytes, contentLength }: ShellDownloadReport): AndroidDownloadProgress {
  const transferredBytes = bytes ?? 0;
  // A length of 0 or less counts as unknown, and the null then passes through && into percent.
  // With 1 MB of 2.5 MB the percent is 40.
  const totalBytes = contentLength && contentLength > 0 ? contentLength : null;
  const percent = totalBytes && Math.round((transferredBytes / totalBytes) * 100);
  // More bytes may arrive than were announced: 120 of 100 would give 120 percent and is cut to
  // 100.
  return {
    transferredBytes,
    totalBytes,
    percent: percent === null ? null : Math.min(100, Math.max(0, percent)),
  };
}

async function ensureDirectory(
  { files }: AndroidShell,
  folder: ShellFolder,
  path: string,
): Promise<void> {
  // It may be there already; if it is missing all the same, the download says so.
  await files.makeFolder(folder, path).catch(() => undefined);
}

async function deleteFileIfExists(
  { files }: AndroidShell,
  folder: ShellFolder,
  path: string,
): Promise<void> {
  // Most of the time there is nothing to delete.
  await files.delete(folder, path).catch(() => undefined);
}
