import axios, { AxiosError } from "axios";
import type { AxiosResponse } from "axios";
import { apiClient } from "./apiClient";

/** For tests: answers the client's requests from a list and notes what was asked. */
export interface FakeService {
  /** "GET /dm?limit=50", in the order of asking. */
  asked: string[];
  /** The body of each request: parsed JSON, or the fields of a form. */
  bodies: unknown[];
  /** By request, a reply or a function that makes one, and whose failure is a lost line; 204 without a body for all others. */
  answers: Record<string, unknown>;
}

export function fakeService(answers: Record<string, unknown> = {}): FakeService {
  const service: FakeService = { asked: [], bodies: [], answers };
  document.cookie = "csrf_token=0123abcd";
  apiClient.defaults.adapter = async (config) => {
    const { requestKey: _itsOwn, ...params } = (config.params ?? {}) as Record<string, unknown>;
    const line = `${config.method?.toUpperCase()} ${axios.getUri({ url: config.url, params })}`;
    service.asked.push(line);
    service.bodies.push(readBody(config.data));
    const answer = service.answers[line];
    let data: unknown;
    try {
      data = await (typeof answer === "function" ? answer() : answer);
    } catch (cut) {
      throw new AxiosError(String(cut), AxiosError.ERR_NETWORK, config, {});
    }
    const response: AxiosResponse = {
      data,
      status: data instanceof Refusal ? data.status : 200,
      statusText: "",
      headers: {},
      config,
      request: {},
    };
    if (data instanceof Refusal) {
      response.data = { message: data.message };
      throw new AxiosError(data.message, "ERR_BAD_REQUEST", config, {}, response);
    }
    return response;
  };
  return service;
}

class Refusal {
  constructor(
    readonly status: number,
    readonly message: string,
  ) {}
}

export function refused(status: number, message = "Недостаточно прав."): Refusal {
  return new Refusal(status, message);
}

function readBody(data: unknown): unknown {
  if (data instanceof FormData) return [...data.entries()];
  return typeof data === "string" ? JSON.parse(data) : data;
}
