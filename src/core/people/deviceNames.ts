/** The first match counts. The order matters: an iPhone also contains "Mac OS", and Android "Linux". */
const SYSTEMS: readonly [RegExp, string][] = [
  [/windows/i, "Windows"],
  [/iphone|ipad|\bios\b/i, "iOS"],
  [/macintosh|mac os/i, "macOS"],
  [/android/i, "Android"],
  [/linux/i, "Linux"],
];
/** The first match counts. Nearly all browsers also contain "Chrome" or "Safari". */
const BROWSERS: readonly [RegExp, string][] = [
  [/edg\//i, "Edge"],
  [/opera|opr\//i, "Opera"],
  [/chrome/i, "Chrome"],
  [/firefox/i, "Firefox"],
  [/safari/i, "Safari"],
];
const DESKTOP_CLIENT = /velmoradesktop(?:\/(\S+))?/i;

/** The name of a device in the user's own list of sessions. */
export function describeUserAgent(userAgent: string | null | undefined): string {
  if (!userAgent) return "Неизвестное устройство";
  const system = nameIn(SYSTEMS, userAgent);
  const desktop = DESKTOP_CLIENT.exec(userAgent);
  const client = desktop ? joined(" ", "Velmora Desktop", desktop[1]) : nameIn(BROWSERS, userAgent);
  return joined(" · ", client, system) || userAgent;
}

/** The name of a device for the service's staff: always a system and a browser. */
export function formatUserAgent(userAgent: string | null | undefined): string {
  if (!userAgent) return "Неизвестно";
  const system = nameIn(SYSTEMS, userAgent) ?? "Unknown OS";
  return `${system} · ${nameIn(BROWSERS, userAgent) ?? "Browser"}`;
}

function nameIn(names: readonly [RegExp, string][], userAgent: string): string | undefined {
  return names.find(([pattern]) => pattern.test(userAgent))?.[1];
}

function joined(separator: string, ...parts: (string | undefined)[]): string {
  return parts.filter(Boolean).join(separator);
}
