import { toText } from "../../../core/toText";

export function trimTrailingSlash(value: unknown): string {
  return toText(value).replace(/\/+$/, "");
}

/** One form for the addresses of sockets, whose scheme may be that of the web or of WebSockets. */
export function normalizeSocketBaseUrl(value: unknown): string {
  return trimTrailingSlash(value).replace(/^wss:/i, "https:").replace(/^ws:/i, "http:");
}

export function toPingUrl(socketUrl: unknown): string {
  const base = normalizeSocketBaseUrl(socketUrl);
  return base ? `${base}/api/voice/ping` : "";
}
