import { resolveApiBaseUrl } from "./baseAddresses";
import { fileAddress } from "./fileAddress";

/** The address from which a file that the API serves is loaded: stickers and the files of messages. */
export function buildApiUrl(path: string | null | undefined): string {
  if (!path) {
    return "";
  }
  if (/^(data|blob):/.test(path)) {
    return path;
  }
  const base = /^https?:\/\//i.test(path) ? "" : resolveApiBaseUrl();
  return fileAddress(`${base}${!base || path.startsWith("/") ? "" : "/"}${path}`);
}
