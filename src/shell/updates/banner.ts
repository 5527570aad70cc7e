/*
 * Chooses the one update banner to show and finds its words. The Android state and the desktop
 * status are each turned into a record with a key, and the first record whose key isn't the
 * dismissed one wins, so Android goes before desktop. Labels are joined from parts, and empty
 * parts drop out together with their separator. Nothing is stored here: the result depends only on
 * the state passed in.
 */
import type { DesktopUpdateStatus } from "../../core/desktopShell";
import type { AndroidDownloadProgress } from "./androidUpdate";
import type { AndroidUpdateState } from "./androidUpdates";

/** What the shells have told so far. */
export interface KnownUpdates {
  android: AndroidUpdateState | null;
  desktop: DesktopUpdateStatus | null;
  /** Key of the banner that the user has closed. */
  dismissedKey: string;
}

interface BannerText {
  title: string;
  subtitle: string;
  /** A closed banner stays hidden until the key changes, with a new status or version. */
  key: string;
}

/**
 * The platform tells the two kinds apart; only the Android one carries progress.
 */
export type UpdateBannerRecord = BannerText &
  (
    | {
        platform: "android";
        status: AndroidUpdateState["status"];
        progress: AndroidDownloadProgress | null;
        progressLabel: string;
      }
    | { platform: "desktop"; status: keyof typeof DESKTOP_STATUS_LABELS }
  );

const DESKTOP_STATUS_LABELS = {
  ready: "Вышла новая версия. Перезапустите приложение для обновления",
  error: "Не удалось обновить приложение",
};

const ANDROID_STATUS_LABELS = {
  available: "Доступна новая версия приложения",
  downloading: "Скачиваем обновление",
  installing: "Открываем установщик Android",
  error: "Не удалось обновить приложение",
};

/** What the banner shows now, if anything. */
export function chooseBanner(state: KnownUpdates): UpdateBannerRecord | null {
  const banners = [describeAndroidUpdate(state.android), describeDesktopUpdate(state.desktop)];
  // Once the Android banner is dismissed, a desktop one can take its place.
  return banners.find((banner) => banner && banner.key !== state.dismissedKey) ?? null;
}

function describeAndroidUpdate(state: AndroidUpdateState | null): UpdateBannerRecord | null {
  if (!state) {
    return null;
  }
  const { status, progress, errorMessage } = state;
  const versions = getAndroidVersionLabel(state);
  return {
    platform: "android",
    status,
    title: ANDROID_STATUS_LABELS[status],
    subtitle: status === "error" ? joinParts(errorMessage, versions) : versions,
    progress,
    progressLabel: getAndroidProgressLabel(progress),
    key: getBannerKey("android", status, getAndroidVersionKey(state) || status),
  };
}

function describeDesktopUpdate(update: DesktopUpdateStatus | null): UpdateBannerRecord | null {
  const status = update?.status;
  // Other statuses have no banner. The check also narrows the type to the keys of
  // DESKTOP_STATUS_LABELS.
  if (status !== "ready" && status !== "error") {
    return null;
  }
  const subtitle = getDesktopVersionLabel(update);
  return {
    platform: "desktop",
    status,
    title: DESKTOP_STATUS_LABELS[status],
    subtitle,
    key: getBannerKey("desktop", status, subtitle || status),
  };
}

/**
 * The status is part of the key, so closing "android:available:42" doesn't hide
 * "android:error:42".
 */
function getBannerKey(platform: string, status: string, versionKey: string): string {
  return `${platform}:${status}:${versionKey.trim()}`;
}

function getDesktopVersionLabel(status: DesktopUpdateStatus | null): string {
  const version = status?.info?.version || status?.version;
  return version ? `v${version}` : "";
}

function getAndroidVersionLabel({ latest, current }: AndroidUpdateState): string {
  return joinParts(
    latest.version && `v${latest.version}`,
    current?.version && `сейчас v${current.version}`,
  );
}

/**
 * Code 0 stands for none, and the version name takes over. With neither, the result is empty and
 * the caller uses the status instead.
 */
function getAndroidVersionKey({ latest }: AndroidUpdateState): string {
  return String(latest.versionCode || latest.version);
}

export function getAndroidProgressLabel(progress: AndroidDownloadProgress | null): string {
  if (!progress) {
    return "";
  }
  const { percent, transferredBytes, totalBytes } = progress;
  // formatBytes gives "" for 0 and for null, so an unknown total leaves just the transferred
  // amount, without a slash.
  const amounts = [formatBytes(transferredBytes), formatBytes(totalBytes)].filter(Boolean);
  return joinParts(percent === null ? "" : `${percent}%`, amounts.join(" / "));
}

const LARGER_UNITS = ["KB", "MB", "GB"];

/** An amount with three digits, such as "1.50 MB"; nothing for nothing. */
export function formatBytes(value: number | null | undefined): string {
  let amount = Number(value ?? 0);
  // Negative, infinite and NaN amounts are written as nothing, like 0.
  if (!Number.isFinite(amount) || amount <= 0) {
    return "";
  }
  if (amount < 1024) {
    return `${amount} B`;
  }
  let unit = -1;
  // The first pass always divides, since the amount is at least 1024 here, and moves unit from -1
  // to KB: 1536 becomes 1.5. The loop ends at GB, so 2048 GB stays as it is.
  while (unit < 0 || (amount >= 1024 && unit < LARGER_UNITS.length - 1)) {
    amount /= 1024;
    unit += 1;
  }
  // Fewer decimals as the amount grows: 1.50, 10.0, 150.
  const decimals = amount >= 100 ? 0 : amount >= 10 ? 1 : 2;
  return `${amount.toFixed(decimals)} ${LARGER_UNITS[unit]}`;
}

function joinParts(...parts: (string | null | undefined)[]): string {
  return parts.filter(Boolean).join(" • ");
}
