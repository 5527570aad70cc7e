import { isAxiosError } from "axios";

/** The status of the service's answer, or null when there was none. */
export function refusalStatus(error: unknown): number | null {
  return (isAxiosError(error) && error.response?.status) || null;
}

/**
 * The message of the service about a refused request, for showing to the user; null when there is none.
 * An HTML page comes from a proxy in front of the service and is not such a message.
 */
export function refusalMessage(error: unknown): string | null {
  const text = refusalText(error).trim();
  return text === "" || text.startsWith("<") ? null : text;
}

/** The answer's text as it came. */
export function refusalText(error: unknown): string {
  const body: unknown = isAxiosError(error) ? error.response?.data : null;
  if (typeof body === "object" && body !== null && "message" in body) {
    return typeof body.message === "string" ? body.message : "";
  }
  return typeof body === "string" ? body : "";
}
