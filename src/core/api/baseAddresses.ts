/**
 * Where the service lives. A page that the service itself delivered talks to its own origin; a page
 * that a local wrapper delivered can't, and talks to the configured or the built-in origin.
 */

/** The service's own address, without a trailing slash: a build setting. */
export const DEFAULT_APP_ORIGIN: string =
  withoutTrailingSlashes(import.meta.env.VITE_APP_ORIGIN) || "https://velmora.example";

/** Origins of pages inside a local wrapper: nothing answers there but the page's own files. */
const LOCAL_WRAPPER_ORIGINS: ReadonlySet<string> = new Set([
  "http://localhost",
  "https://localhost",
  "http://127.0.0.1",
  "https://127.0.0.1",
  "velmora://localhost",
  "app://localhost",
]);

/** The page's origin where the service answers too, else "". */
export function getWindowOrigin(): string {
  if (typeof window === "undefined") {
    return "";
  }
  const origin = withoutTrailingSlashes(window.location?.origin);
  return origin === "null" || LOCAL_WRAPPER_ORIGINS.has(origin) ? "" : origin;
}

function resolveServiceOrigin(): string {
  return getWindowOrigin() || DEFAULT_APP_ORIGIN;
}

/** A page of the client, for others to open: inside a wrapper the page's own address leads them nowhere. */
export function linkForOthers(path: `/${string}`): string {
  return `${resolveServiceOrigin()}${path}`;
}

export function normalizeApiBase(value: string): string {
  return value.toLowerCase().endsWith("/api") ? value : `${value}/api`;
}

export function resolveApiBaseUrl(): string {
  const configured = withoutTrailingSlashes(import.meta.env.VITE_API_BASE);
  return normalizeApiBase(configured || resolveServiceOrigin());
}

export function resolveSocketBaseUrl(): string {
  const configured = withoutTrailingSlashes(import.meta.env.VITE_SOCKET_BASE);
  return configured || resolveServiceOrigin();
}

function withoutTrailingSlashes(address: string | undefined): string {
  return (address ?? "").replace(/\/+$/, "");
}
