import axios, { AxiosError } from "axios";
import type { AxiosAdapter, AxiosRequestConfig } from "axios";
import { pageClock } from "../clock";

/** Long enough for a busy service, and for a phone that changes its network. */
const SILENCE_LIMIT_MS = 30_000;

/** No text that somebody has written is as long. */
const LONG_TEXT = 100_000;

/**
 * Ends a request of which nothing has come or gone for a while: a service that never answers must not keep a
 * page waiting. A large file on a slow line takes as long as it takes.
 */
export function withSilenceLimit(send: AxiosAdapter, { after } = pageClock): AxiosAdapter {
  return async (config) => {
    const ending = new AbortController();
    let isSilent = false;
    let stopWaiting = (): void => {};
    const renew = (): void => {
      stopWaiting();
      stopWaiting = after(SILENCE_LIMIT_MS, () => {
        isSilent = true;
        ending.abort();
      });
    };
    const giveUp = (): void => ending.abort();
    if (config.signal?.aborted) giveUp();
    config.signal?.addEventListener?.("abort", giveUp);
    renew();
    try {
      const watched = { ...config, ...reportingProgress(config, renew), signal: ending.signal };
      return { ...(await send(watched)), config };
    } catch (failure) {
      if (isSilent) throw new AxiosError("The service is silent.", AxiosError.ETIMEDOUT, config);
      // Whoever repeats the request goes by what was asked for, not by what this one needed.
      if (axios.isAxiosError(failure)) failure.config = config;
      throw failure;
    } finally {
      stopWaiting();
      config.signal?.removeEventListener?.("abort", giveUp);
    }
  };
}

type Progress = Pick<AxiosRequestConfig, "onDownloadProgress" | "onUploadProgress">;

function reportingProgress(config: AxiosRequestConfig, onProgress: () => void): Progress {
  const both =
    (own: Progress["onUploadProgress"]): NonNullable<Progress["onUploadProgress"]> =>
    (progress) => {
      onProgress();
      own?.(progress);
    };
  return {
    onDownloadProgress: both(config.onDownloadProgress),
    // Browsers ask other origins for leave before any request whose sending is watched.
    ...(holdsFiles(config.data) && { onUploadProgress: both(config.onUploadProgress) }),
  };
}

/** A server's pictures travel as text. */
function holdsFiles(data: unknown): boolean {
  return data instanceof FormData || (typeof data === "string" && data.length > LONG_TEXT);
}

export const patientAdapter = withSilenceLimit(axios.getAdapter(["xhr", "fetch"]));
