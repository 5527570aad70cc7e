import { parseAddress } from "../addresses";
import { getWindowOrigin } from "../api/baseAddresses";
import { fileAddress } from "../api/fileAddress";
import { desktopShell } from "../desktopShell";
import type { Path } from "../records";

/**
 * Uploaded pictures come from the media base, which may be another machine than the API's. Files that
 * the API itself serves have `buildApiUrl`.
 */
export const MEDIA_BASE: string = resolveBaseUrl();

/** From the page's address inside a shell, the build's settings or the page's origin; "" when nothing names one. */
function resolveBaseUrl(): string {
  return (
    getQueryMediaUrl() ||
    withoutApi(import.meta.env.VITE_MEDIA_BASE) ||
    withoutApi(import.meta.env.VITE_API_BASE) ||
    pageOrigin()
  );
}

/** In a browser anybody can send a link, and would choose the faces that its reader sees. */
function getQueryMediaUrl(): string {
  const isInShell = desktopShell() !== undefined || getWindowOrigin() === "";
  if (typeof window === "undefined" || !isInShell) return "";
  const address = new URLSearchParams(window.location.search).get("media") ?? "";
  return /^https?:\/\//i.test(address) ? address.replace(/\/$/, "") : "";
}

function withoutApi(base: string | undefined): string {
  return (base ?? "").replace(/\/$/, "").replace(/\/api$/, "");
}

function pageOrigin(): string {
  if (typeof window === "undefined" || window.location.origin === "null") return "";
  return window.location.origin;
}

/** The address to load an uploaded file from; "" without a path. */
export function resolveMediaUrl(path: Path | null | undefined): string {
  const address = (path ?? "").trim();
  if (!address) return "";
  // Pictures typed in or copied as text may be broken over several lines.
  if (/^(data|blob):/.test(address)) return address.replace(/\s/g, "");
  if (/^https?:\/\//.test(address)) return fileAddress(address);
  return fileAddress(`${MEDIA_BASE}${address.startsWith("/") ? "" : "/"}${address}`);
}

/** Opens the connection to the media origin before the first picture asks for it. */
export function preconnectMediaOrigin(): void {
  const origin = mediaOrigin();
  if (!origin) return;
  const links = [...document.querySelectorAll<HTMLLinkElement>('link[rel="preconnect"]')];
  if (links.some((link) => link.getAttribute("href") === origin)) return;
  const preconnect = document.createElement("link");
  preconnect.rel = "preconnect";
  preconnect.href = origin;
  preconnect.crossOrigin = "anonymous";
  const dnsPrefetch = document.createElement("link");
  dnsPrefetch.rel = "dns-prefetch";
  dnsPrefetch.href = origin;
  document.head.append(preconnect, dnsPrefetch);
}

function mediaOrigin(): string | null {
  // Without a base, or with one typed in wrongly, pictures fail by themselves.
  const origin = parseAddress(MEDIA_BASE)?.origin;
  return !origin || origin === "null" ? null : origin;
}
