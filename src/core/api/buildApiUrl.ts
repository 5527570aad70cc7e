import { resolveApiBaseUrl } from "./baseAddresses";

/** Whether an address is complete, so that no base has to be put in front of it. */
function isDirectUrl(address: string): boolean {
  return /^https?:\/\//i.test(address) || /^(data|blob):/.test(address);
}

/** The address from which a file that the API serves is loaded: stickers and the files of messages. */
export function buildApiUrl(path: string | null | undefined): string {
  if (!path) {
    return "";
  }
  if (isDirectUrl(path)) {
    return path;
  }
  return `${resolveApiBaseUrl()}${path.startsWith("/") ? "" : "/"}${path}`;
}
