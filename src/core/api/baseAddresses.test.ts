// @vitest-environment node
import { describe, expect, test, vi } from "vitest";
import {
  DEFAULT_APP_ORIGIN,
  linkForOthers,
  resolveApiBaseUrl,
  resolveSocketBaseUrl,
} from "./baseAddresses";

/**
 * The node environment has no `window`, so one is put in place. The resolvers read it at each
 * call, which lets every case set its own origin after the import.
 */
function pageAt(origin: string): void {
  vi.stubGlobal("window", { location: { origin } });
}

test.each([
  ["https://velmora.test", "https://velmora.test"],
  ["http://localhost:4000", "http://localhost:4000"],
  ["http://localhost", DEFAULT_APP_ORIGIN],
  ["https://127.0.0.1", DEFAULT_APP_ORIGIN],
  ["null", DEFAULT_APP_ORIGIN],
])("a page at %s talks to %s, and sends others there", (origin, service) => {
  pageAt(origin);
  expect(resolveApiBaseUrl()).toBe(`${service}/api`);
  expect(resolveSocketBaseUrl()).toBe(service);
  expect(linkForOthers("/invite/abc")).toBe(`${service}/invite/abc`);
});

describe("a configured base wins over the page's origin", () => {
  // A lone "/" loses its slash and becomes empty, so the page's origin is used and gets "/api".
  // "/API" stays as written, because the suffix is compared in lower case but the value is
  // returned unchanged.
  test.each([
    ["https://api.test/", "https://api.test/api"],
    ["https://api.test/api/", "https://api.test/api"],
    ["https://api.test/API", "https://api.test/API"],
    ["/", "https://velmora.test/api"],
  ])("%s", (configured, base) => {
    vi.stubEnv("VITE_API_BASE", configured);
    pageAt("https://velmora.test");
    expect(resolveApiBaseUrl()).toBe(base);
    vi.unstubAllEnvs();
  });
});
