import { resolveApiBaseUrl } from "../api/baseAddresses";
import { isPage } from "../api/foreignPage";
import { firstOf, signInSignal } from "../api/signInSignal";
import { createDevLogger } from "../log/devLog";

/**
 * The session refresh for the gateway connection. Several places ask for it at once, so they share one
 * request, and after a success no further one is sent for half a minute. The refreshes that apiClient
 * makes after a refused request are independent of this.
 */

const REFRESH_WINDOW_MS = 30_000;
/** Everybody waits for the one request: one that hangs would keep the gateway off for good. */
const PATIENCE_MS = 30_000;

const authLogger = createDevLogger("AuthRefresh");

let onUnauthorized: (() => void) | null = null;
let refreshInFlight: Promise<true> | null = null;
/** By the wall clock, which goes on while the machine sleeps; null when the next refresh must be sent. */
let lastRefreshAt: number | null = null;

/** The service answered, and refused. */
export class RefreshError extends Error {
  constructor(readonly status: number) {
    super(`Refresh failed with ${status}`);
    this.name = "RefreshError";
  }
}

/** Sets the function that is called when the service no longer accepts the session. There is only one. */
export function registerUnauthorizedHandler(callback: () => void): void {
  onUnauthorized = callback;
}

export function reportUnauthorized(): void {
  onUnauthorized?.();
}

export function refreshAuth(): Promise<true> {
  const age = lastRefreshAt === null ? Infinity : Math.abs(Date.now() - lastRefreshAt);
  if (age < REFRESH_WINDOW_MS) {
    authLogger.event("SKIP", `Using recent refresh token result (${age} ms ago)`);
    return Promise.resolve(true);
  }
  refreshInFlight ??= startRefresh();
  return refreshInFlight;
}

/** For sign-out: the result of a refresh that is still under way must not affect the next user. */
export function forgetRefresh(): void {
  refreshInFlight = null;
  lastRefreshAt = null;
}

function startRefresh(): Promise<true> {
  const refresh: Promise<true> = requestRefresh().then(
    () => {
      if (refresh === refreshInFlight) {
        refreshInFlight = null;
        lastRefreshAt = Date.now();
      }
      return true;
    },
    (error: unknown) => {
      const status = error instanceof RefreshError ? error.status : null;
      authLogger.warn(`[FAILED] Refresh failed with ${status ?? "unknown"}`, {
        error: error instanceof Error ? error.message : String(error),
      });
      if (refresh === refreshInFlight) {
        refreshInFlight = null;
        if (status === 401) {
          reportUnauthorized();
        }
      }
      throw error;
    },
  );
  return refresh;
}

async function requestRefresh(): Promise<void> {
  const startedAt = performance.now();
  const address = `${resolveApiBaseUrl()}/auth/refresh`;
  authLogger.event("START", `Refreshing session via ${address}`);
  const response = await fetch(address, {
    method: "POST",
    credentials: "include",
    signal: firstOf(AbortSignal.timeout(PATIENCE_MS), signInSignal()),
  });
  if (isPage(await response.text())) {
    throw new Error("A page came in place of an answer.");
  }
  if (!response.ok) {
    throw new RefreshError(response.status);
  }
  authLogger.event(
    "SUCCESS",
    `Refresh completed in ${Math.round(performance.now() - startedAt)} ms`,
  );
}
