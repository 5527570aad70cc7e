import axios, { AxiosError } from "axios";
import type { AxiosInstance, AxiosResponse, InternalAxiosRequestConfig } from "axios";
import { uniqueId } from "../uniqueId";
import { windowEvent } from "../windowEvent";
import { resolveApiBaseUrl } from "./baseAddresses";
import { getCookie } from "./cookies";
import { isPage } from "./foreignPage";
import { refusalStatus, refusalText } from "./refusal";
import { firstOf, signInSignal } from "./signInSignal";
import { patientAdapter } from "./silenceLimit";

/**
 * Sends all requests to the REST API. A request that changes something carries the CSRF token, and one
 * that is refused because the session or the token has expired is repeated once after a refresh.
 */
export const apiClient: AxiosInstance = createClient();

/** Without interceptors, for the refresh that runs while another request is being prepared. */
export const rawClient: AxiosInstance = createClient();

apiClient.interceptors.request.use(csrfRequestInterceptor);
apiClient.interceptors.request.use(markRequest);
apiClient.interceptors.request.use(outlivePage);
apiClient.interceptors.request.use(rememberSignIn);
apiClient.interceptors.response.use(refuseForeignPage, dropForeignRefusal);
apiClient.interceptors.response.use(dropLateAnswer);
apiClient.interceptors.response.use(undefined, refreshRetryInterceptor);

/** The service knows the session no more. */
export const [tellSessionLost, onSessionLost] = windowEvent("auth:logout");

interface RequestDescription extends InternalAxiosRequestConfig {
  /** Set when the request is repeated: a second refusal is final. */
  _retry?: boolean;
  /** For whom it was made. */
  signIn?: AbortSignal;
}

const SAFE_METHODS = ["GET", "HEAD", "OPTIONS"];
/** A refusal from these means a wrong input, not an expired session. */
const AUTH_PATHS = ["/auth/login", "/auth/register", "/auth/refresh", "/auth/password"];
/** Twice is as good as once. */
const KEYLESS_PATHS = ["/auth/login", "/auth/logout", "/auth/refresh", "/telemetry"];

function createClient(): AxiosInstance {
  return axios.create({
    baseURL: resolveApiBaseUrl(),
    withCredentials: true,
    adapter: patientAdapter,
  });
}

/**
 * Browsers repeat by themselves what was sent into a connection that broke, and would buy twice, or be told that
 * what they have just deleted is not there. By its key the service knows the request again. It stands in the
 * address, since a header would need the leave of a service that may not know it.
 */
function markRequest(request: RequestDescription): RequestDescription {
  if (isRead(request) || pathContains(request, KEYLESS_PATHS)) {
    return request;
  }
  const given = request.params as Record<string, unknown> | undefined;
  return { ...request, params: { requestKey: uniqueId(), ...given } };
}

/** Set between the page's farewell and its end, or its return from the browser's memory. */
let isPageLeaving = false;
window.addEventListener("pagehide", () => (isPageLeaving = true));
window.addEventListener("pageshow", () => (isPageLeaving = false));

/** What is saved at the last moment must not end with the page. */
function outlivePage(request: RequestDescription): RequestDescription {
  return isPageLeaving
    ? { ...request, adapter: "fetch", fetchOptions: { keepalive: true } }
    : request;
}

function rememberSignIn(request: RequestDescription): RequestDescription {
  return { ...request, signIn: request.signIn ?? signInSignal() };
}

async function csrfRequestInterceptor(request: RequestDescription): Promise<RequestDescription> {
  if (isRead(request)) {
    return request;
  }
  let token = getCookie("csrf_token");
  if (!token && !pathContains(request, ["/auth/refresh", "/auth/password"])) {
    // Fails when nobody is signed in. The request is sent all the same, since not all need a session.
    await rawClient
      .post("/auth/refresh", undefined, { signal: request.signIn })
      .catch(() => undefined);
    token = getCookie("csrf_token");
  }
  if (token) {
    request.headers.set("X-CSRF-Token", token);
  }
  return request;
}

/** In its place the service has not answered. */
function refuseForeignPage(response: AxiosResponse): AxiosResponse {
  if (!isPage(response.data)) {
    return response;
  }
  const { config, request } = response;
  throw new AxiosError("A page came in place of an answer.", "ERR_BAD_RESPONSE", config, request);
}

/** Taken for the service's own, a filter's refusal would sign the user out. */
function dropForeignRefusal(failure: unknown): never {
  if (axios.isAxiosError(failure) && isPage(failure.response?.data)) {
    // Of its size alone whatever stands in front of the service may judge.
    const isTooLarge = refusalStatus(failure) === 413;
    if (!isTooLarge) failure.response = undefined;
  }
  throw failure;
}

/**
 * What one user has begun ends with him: whatever would follow from the answer would be done in the name of who signs
 * in next. Only a sign-in itself begins under one user and is answered under another, and the end of an account is
 * told when its sessions have ended.
 */
function dropLateAnswer(response: AxiosResponse): AxiosResponse {
  const config: RequestDescription = response.config;
  const endsAccount = config.method === "delete" && config.url === "/users/me";
  if (!config.signIn?.aborted || endsAccount || pathContains(config, ["/auth/"])) return response;
  throw new AxiosError("The sign-in has ended.", AxiosError.ERR_CANCELED, config, response.request);
}

async function refreshRetryInterceptor(failure: unknown): Promise<unknown> {
  const request = axios.isAxiosError(failure)
    ? (failure.config as RequestDescription | undefined)
    : undefined;
  if (!request || request._retry || request.signIn?.aborted || pathContains(request, AUTH_PATHS)) {
    throw failure;
  }
  const status = refusalStatus(failure);
  const sessionExpired = status === 401;
  const tokenRefused = status === 403 && refusalText(failure).toLowerCase().includes("csrf");
  if (!sessionExpired && !tokenRefused) {
    throw failure;
  }

  request._retry = true;
  const signal = firstOf(request.signal as AbortSignal | undefined, request.signIn);
  try {
    await apiClient.post("/auth/refresh", undefined, { signal });
  } catch (refreshFailure) {
    if (sessionExpired && isSessionRefused(refreshFailure)) {
      tellSessionLost();
    }
    throw refreshFailure;
  }
  return apiClient(request);
}

/** Only an answer of the service ends a session: a lost connection says nothing about it. */
function isSessionRefused(failure: unknown): boolean {
  const status = refusalStatus(failure);
  return status === 401 || status === 403;
}

function isRead({ method = "GET" }: RequestDescription): boolean {
  return SAFE_METHODS.includes(method.toUpperCase());
}

function pathContains(request: RequestDescription, parts: readonly string[]): boolean {
  return parts.some((part) => request.url?.includes(part));
}
