import axios, { AxiosError } from "axios";
import type { AxiosAdapter, AxiosRequestConfig } from "axios";
import { pageClock } from "../clock";
import { firstOf } from "./signInSignal";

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
    const silence = new AbortController();
    const signal = firstOf(config.signal as AbortSignal | undefined, silence.signal);
    let stopWaiting = (): void => {};
    const renew = (): void => {
      stopWaiting();
      stopWaiting = after(SILENCE_LIMIT_MS, () => silence.abort());
    };
    renew();
    try {
      const watched = { ...config, ...reportingProgress(config, renew), signal };
      return { ...(await send(watched)), config };
    } catch (failure) {
      if (silence.signal.aborted)
        throw new AxiosError("The service is silent.", AxiosError.ETIMEDOUT, config);
      // Whoever repeats the request goes by what was asked for, not by what this one needed.
      if (axios.isAxiosError(failure)) failure.config = config;
      throw failure;
    } finally {
      stopWaiting();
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
