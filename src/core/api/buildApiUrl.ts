import { resolveApiBaseUrl } from "./baseAddresses";

const DIRECT_ADDRESS = /^(https?:|data:|blob:)/i;

/** The address from which a file that the API serves is loaded: stickers and the files of messages. */
export function buildApiUrl(path: string | null | undefined): string {
  if (!path) {
    return "";
  }
  if (DIRECT_ADDRESS.test(path)) {
    return path;
  }
  return `${resolveApiBaseUrl()}${path.startsWith("/") ? "" : "/"}${path}`;
}
