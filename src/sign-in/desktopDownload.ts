import { DEFAULT_APP_ORIGIN } from "../core/api/baseAddresses";

/** Where links into the web client lead: the page's own origin, when it has one that others can open. */
export function resolveAppBase(): string {
  const { origin } = window.location;
  return origin.startsWith("http") ? origin : DEFAULT_APP_ORIGIN;
}

/** Installers lie with the service, wherever this page comes from. */
const DOWNLOADS = `${DEFAULT_APP_ORIGIN}/downloads/desktop`;

/** The installer's file in the manifest: the value of its top-level key "path". */
export function parseLatestPath(text: string): string | null {
  const value = /^path:\s*(.*)$/m.exec(text)?.[1];
  return value === undefined ? null : value.trim().replace(/^["']|["']$/g, "");
}

/** Whoever has pressed the button is waiting. */
const PATIENCE_MS = 8000;

/** The address of the newest installer, or of the download page for people when it can't be told. */
export async function findDesktopDownload(): Promise<string> {
  try {
    const response = await fetch(`${DOWNLOADS}/latest.yml`, {
      signal: AbortSignal.timeout(PATIENCE_MS),
    });
    const path = response.ok ? parseLatestPath(await response.text()) : null;
    if (path) {
      return `${DOWNLOADS}/${path}`;
    }
  } catch {
    // The download page below serves every reader whom the manifest fails.
  }
  return `${DEFAULT_APP_ORIGIN}/download/`;
}
