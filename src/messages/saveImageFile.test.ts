/*
 * Runs saveImageFile against a stubbed fetch and stubbed object addresses, with the link's click
 * replaced, so nothing is requested or downloaded. `fetched` and `released` are shared by the
 * tests and emptied before each one, because their calls are counted.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { resolveApiBaseUrl } from "../core/api/baseAddresses";
import { saveImageFile } from "./saveImageFile";

const fetched = vi.fn<typeof fetch>();
const released = vi.fn<(address: string) => void>();

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal("fetch", fetched.mockReset());
  released.mockReset();
  Object.assign(URL, { createObjectURL: () => "blob:picture", revokeObjectURL: released });
});
afterEach(() => {
  vi.useRealTimers();
});

it("a picture is saved under its name, and its memory released", async () => {
  // A new Response for each call: a body can be read only once, and both saves read theirs.
  fetched.mockImplementation(async () => new Response("picture"));
  const names: string[] = [];
  vi.spyOn(HTMLAnchorElement.prototype, "click").mockImplementation(function click(
    this: HTMLAnchorElement,
  ) {
    names.push(`${this.download} ${this.href}`);
  });
  await saveImageFile(`${resolveApiBaseUrl()}/uploads/a.png`, "кот.png");
  await saveImageFile("https://elsewhere.example/b.png", "");
  expect(names).toEqual(["кот.png blob:picture", "image blob:picture"]);
  // The clock stands still until here, so both release timers, set for 1500 ms, come due together.
  vi.advanceTimersByTime(1500);
  expect(released).toHaveBeenCalledTimes(2);
});

it("cookies go to the service only, and a failure to the console", async () => {
  const warned = vi.spyOn(console, "warn").mockImplementation(() => {});
  // One Response serves both calls, as saveImageFile gives up on a 404 before it reads the body.
  fetched.mockResolvedValue(new Response("", { status: 404 }));
  await saveImageFile(`${resolveApiBaseUrl()}/uploads/a.png`);
  await saveImageFile("https://elsewhere.example/a.png");
  expect(fetched.mock.calls.map(([, options]) => options?.credentials)).toEqual([
    "include",
    "omit",
  ]);
  expect(warned).toHaveBeenCalledTimes(2);
});
