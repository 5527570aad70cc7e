import { isAxiosError } from "axios";
import { isPage } from "./foreignPage";

/** The status of the service's answer, or null when there was none. */
export function refusalStatus(error: unknown): number | null {
  return (isAxiosError(error) && error.response?.status) || null;
}

/** For what can be done again as it stands. */
export const SERVICE_SILENT = "Сервис не отвечает. Попробуйте ещё раз.";

/** For what can't be looked up, or whose second try would do it twice. */
export const CHANGE_UNKNOWN =
  "Сервис не ответил. Возможно, изменение уже сделано: проверьте, прежде чем повторять.";

/** Whether the service has looked at the request and said no. Otherwise the same may work later. */
export function isRefused(error: unknown): boolean {
  const status = refusalStatus(error);
  return status !== null && status >= 400 && status < 500;
}

/** From what stands in front of the service, when it can't be reached or takes too long. */
const GATEWAY_FAILURES = [502, 503, 504];

/** Whether it may have happened all the same: a change was asked for, and the service has not answered. */
export function isUnknown(error: unknown): boolean {
  const { method = "get", url = "" } = (isAxiosError(error) && error.config) || {};
  // Whatever a new session was asked for had been refused before.
  const isChange = !/^(get|head)$/i.test(method) && !url.includes("/auth/refresh");
  const status = refusalStatus(error);
  return isChange && (status === null || GATEWAY_FAILURES.includes(status));
}

/**
 * The message of the service about a refused request, for showing to the user; null when there is none.
 * An HTML page, or a bare text about a failure, comes from a proxy in front of the service and is not
 * such a message.
 */
export function refusalMessage(error: unknown): string | null {
  const text = refusalText(error).trim();
  const isForeign = isPage(text) || (!isRefused(error) && isBareText(error));
  return text === "" || isForeign ? null : text;
}

function isBareText(error: unknown): boolean {
  return isAxiosError(error) && typeof error.response?.data === "string";
}

/** The answer's text as it came. */
export function refusalText(error: unknown): string {
  const body: unknown = isAxiosError(error) ? error.response?.data : null;
  if (typeof body === "object" && body !== null && "message" in body) {
    return typeof body.message === "string" ? body.message : "";
  }
  return typeof body === "string" ? body : "";
}
