/*
 * Drives withSilenceLimit with a clock that the test moves and an adapter whose promise it settles
 * by hand, so that minutes of waiting take no time. The outcome is reduced to one word:
 * "answered", the error's code, or else its message.
 */
import { AxiosHeaders } from "axios";
import type { AxiosResponse, InternalAxiosRequestConfig } from "axios";
import { expect, test } from "vitest";
import { aClock, settled } from "../aClock.testing";
import { withSilenceLimit } from "./silenceLimit";

/** A request whose answer and progress the test gives; a cancelled one fails. */
function aRequest(more: Partial<InternalAxiosRequestConfig> = {}) {
  const { clock, pass } = aClock();
  let sent!: InternalAxiosRequestConfig;
  let answer!: (response: AxiosResponse) => void;
  const send = withSilenceLimit((config) => {
    sent = config;
    return new Promise((resolve, reject) => {
      answer = resolve;
      // The signal passed down joins the caller's own with that of the silence, so rejecting here
      // lets either of them end the request.
      config.signal?.addEventListener?.("abort", () => reject(new Error("cancelled")));
    });
  }, clock);
  const ended = send({ headers: new AxiosHeaders(), ...more }).then(
    () => "answered",
    (failure: Error & { code?: string }) => failure.code ?? failure.message,
  );
  return { ended, pass, sent: () => sent, answer: () => answer({} as AxiosResponse) };
}

test.each([
  ["a file", new FormData()],
  ["pictures as text", "x".repeat(200_000)],
])("a request with %s ends when nothing comes or goes any more", async (_what, data) => {
  const { ended, pass, sent, answer } = aRequest({ data });
  for (let part = 0; part < 5; part += 1) {
    // 29 seconds is just under the limit of 30. The five parts and the last wait make 174 seconds,
    // which is allowed because each report starts the wait anew.
    pass(29_000);
    sent().onUploadProgress?.({ loaded: part, bytes: 1, lengthComputable: false });
  }
  pass(29_000);
  answer();
  expect(await ended).toBe("answered");

  const silent = aRequest();
  silent.pass(30_000);
  expect(await silent.ended).toBe("ETIMEDOUT");
});

test("whoever takes a request back ends it", async () => {
  const owner = new AbortController();
  const { ended } = aRequest({ signal: owner.signal });
  await settled();
  owner.abort();
  expect(await ended).toBe("cancelled");
});
