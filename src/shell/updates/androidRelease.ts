import { parseAddress } from "../../core/addresses";
import { DEFAULT_APP_ORIGIN, resolveApiBaseUrl } from "../../core/api/baseAddresses";
import { parseNumeric, readText } from "./feedFields";

/** A release as the service's update feed names it. */
export interface AndroidRelease {
  version: string;
  versionCode: number;
  /** The name under which the package is kept. */
  file: string;
  /** The application id that the package installs as. */
  packageName: string;
  channel: string;
  minAndroid: string;
  releaseDate: string;
  /** In bytes; 0 when the feed doesn't say. */
  size: number;
  downloadUrl: string;
}

const ANDROID_DOWNLOADS = "/downloads/android";

/** Where feed and packages are fetched: the page itself may come from the shell's own files. */
export function resolveAndroidDownloadBaseUrl(): string {
  const page = trimTrailingSlash(window.location.origin);
  const pageIsServed = /^https?:\/\//i.test(page) && !/localhost|127\.0\.0\.1/i.test(page);
  return (
    trimTrailingSlash(import.meta.env.VITE_DOWNLOAD_BASE ?? "") ||
    resolveHttpOrigin(resolveApiBaseUrl()) ||
    (pageIsServed ? page : DEFAULT_APP_ORIGIN)
  );
}

export function getAndroidUpdateFeedUrl(): string {
  return toAbsoluteUrl(`${ANDROID_DOWNLOADS}/latest.json`, resolveAndroidDownloadBaseUrl());
}

export function normalizeAndroidRelease(payload: unknown): AndroidRelease {
  const feed = (typeof payload === "object" && payload !== null ? payload : {}) as Record<
    string,
    unknown
  >;
  const version = readText(feed.version);
  const versionCode = parseNumeric(feed.versionCode);
  const file = readText(feed.file);
  const base = resolveAndroidDownloadBaseUrl();
  return {
    version,
    versionCode,
    file: sanitizeFileName(file, buildFallbackApkName({ version, versionCode })),
    packageName: readText(feed.packageName),
    channel: readText(feed.channel),
    minAndroid: readText(feed.minAndroid),
    releaseDate: readText(feed.releaseDate),
    size: parseNumeric(feed.size),
    downloadUrl:
      toAbsoluteUrl(readText(feed.downloadUrl), base) ||
      toAbsoluteUrl(file, base + ANDROID_DOWNLOADS),
  };
}

/** A name without anything that could lead out of its folder. */
export function sanitizeFileName(value: string, fallback = "Velmora-Mobile.apk"): string {
  const name = cleanName(value);
  if (!name) {
    return fallback;
  }
  return /\.apk$/i.test(name) ? name : `${name}.apk`;
}

export function buildFallbackApkName({
  version,
  versionCode,
}: Pick<AndroidRelease, "version" | "versionCode">): string {
  const suffix = cleanName(version || String(versionCode || "")) || "latest";
  return `Velmora-Mobile-${suffix}.apk`;
}

/** A bare value is appended to the base, one that starts with "/" replaces its path. */
function toAbsoluteUrl(value: string, base: string): string {
  if (!value) {
    return "";
  }
  return parseAddress(value, `${trimTrailingSlash(base)}/`)?.href ?? "";
}

function resolveHttpOrigin(address: string): string {
  const origin = parseAddress(address)?.origin ?? "";
  return /^https?:\/\//.test(origin) ? origin : "";
}

function cleanName(text: string): string {
  return text.trim().replace(/[^A-Za-z0-9_.-]+/g, "-");
}

function trimTrailingSlash(text: string): string {
  return text.replace(/\/+$/, "");
}
