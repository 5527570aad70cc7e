/*
 * Checks the page's log from the outside: what reaches the console and what is handed to the
 * shell. Both ends are replaced before each test by lists, which the tests compare with what was
 * written. The filter is set through localStorage, as a developer would do it, and a shell is put
 * on the window or taken away with `runInShell`. The last group runs the whole bootstrap, whose
 * flag on the window has to be reset each time.
 */
import { beforeEach, describe, expect, test, vi } from "vitest";
import type { DesktopShell } from "../desktopShell";
import { initDevConsole } from "./devConsole";
import { createDevLogger, writeDevLog } from "./devLog";
import type { DevLogEntry } from "./devLogEntry";

const CHANNELS = ["debug", "info", "warn", "error"] as const;

/** What stands on the console, as "<channel> <text>". */
let printed: string[];
/**
 * Only what was really passed as a further argument lands here: a call without a meta adds
 * nothing, one with null adds null.
 */
let printedMeta: unknown[];
let handedToShell: DevLogEntry[];

beforeEach(() => {
  localStorage.clear();
  printed = [];
  printedMeta = [];
  handedToShell = [];
  for (const channel of CHANNELS) {
    vi.spyOn(console, channel).mockImplementation((text: string, ...meta: unknown[]) => {
      printed.push(`${channel} ${text}`);
      printedMeta.push(...meta);
    });
  }
  runInShell({ writeDevLog: async (entry) => handedToShell.push(entry) });
  // The window outlives a single test. With the flag still set, `initDevConsole` would return at
  // once and print nothing.
  window.__vl_dev_console_bootstrapped = false;
});

/**
 * Undefined makes the page one in a plain browser.
 */
function runInShell(shell: DesktopShell | undefined): void {
  window.velmoraDesktop = shell;
}

function writeAtEveryLevel(): void {
  const log = createDevLogger("VoiceRTC");
  for (const level of CHANNELS) {
    log[level]("x");
  }
}

describe("the filter that a developer sets by hand", () => {
  // Items are trimmed, lowered in case and dropped when empty, so " WARN , error," gives warn and
  // error. A list with nothing in it, such as " , ", means the defaults. An unknown word is read
  // as info, so "fatal" lets only info through.
  test.each([
    { levels: null, through: ["debug", "info", "warn", "error"] },
    { levels: " WARN , error,", through: ["warn", "error"] },
    { levels: " , ", through: ["debug", "info", "warn", "error"] },
    { levels: "fatal", through: ["info"] },
  ])("levels $levels let through $through", ({ levels, through }) => {
    if (levels !== null) localStorage.setItem("devLogLevels", levels);
    writeAtEveryLevel();
    expect(printed).toEqual(through.map((level) => `${level} [VoiceRTC] x`));
    expect(handedToShell.map((entry) => entry.level)).toEqual(through);
  });

  // Scopes are trimmed but keep their case: "voicertc" does not match "VoiceRTC" and stops all
  // four lines. A list of nothing but commas and blanks is empty and filters nothing.
  test.each([
    { scopes: "MediaDiag, VoiceRTC", lines: 4 },
    { scopes: "voicertc", lines: 0 },
    { scopes: " ,", lines: 4 },
  ])("scopes $scopes let through $lines lines of VoiceRTC", ({ scopes, lines }) => {
    localStorage.setItem("devLogScopes", scopes);
    writeAtEveryLevel();
    expect(printed).toHaveLength(lines);
  });
});

describe("what an entry holds", () => {
  test("unknown levels count as info, and only a meta that was passed is printed", () => {
    // The empty scope becomes "default", and the blank that an empty message leaves after
    // "[default]" is trimmed. Null counts as a meta that was passed; only undefined counts as
    // none.
    writeDevLog("fatal", "", "", null);
    writeDevLog("info", "Routing", "moved");
    expect(printed).toEqual(["info [default]", "info [Routing] moved"]);
    expect(printedMeta).toEqual([null]);
    expect(handedToShell[0]).toMatchObject({ level: "info", scope: "default", meta: null });
    expect(handedToShell[1]).not.toHaveProperty("meta");
  });

  test("a large or circular meta is cut down", () => {
    // The object contains itself, which a plain walk through it would follow without end.
    const loop: Record<string, unknown> = { twice: [{ a: 1 }] };
    loop.self = loop;
    createDevLogger().info("meta", {
      loop,
      deep: { two: { three: { four: { five: 5 } } } },
      list: Array.from({ length: 20 }, (_, index) => index),
      record: Object.fromEntries(Array.from({ length: 40 }, (_, index) => [`f${index}`, index])),
      text: "a".repeat(2500),
      failure: new TypeError("no"),
    });
    // The limits as they show here: 16 of 20 list items, 32 of 40 fields, and 2000 of 2500
    // characters with "..." after them. Nested objects keep their keys down to `five`, whose value
    // is replaced.
    const meta = printedMeta[0] as Record<string, unknown>;
    expect(meta.loop).toEqual({ twice: [{ a: 1 }], self: "[circular]" });
    expect(meta.deep).toEqual({ two: { three: { four: { five: "[truncated]" } } } });
    expect(meta.list).toHaveLength(16);
    expect(Object.keys(meta.record as object)).toHaveLength(32);
    expect(meta.text).toBe(`${"a".repeat(2000)}...`);
    expect(meta.failure).toMatchObject({ name: "TypeError", message: "no" });
  });

  test("a secret in a page address reaches neither the console nor the shell", () => {
    // The secret stands in the message and in the meta because the two are masked by different
    // functions.
    createDevLogger().warn('opened "/verify-email?a=1&token=s3cret"', {
      from: "https://velmora.example/reset-password?token=s3cret#top",
    });
    expect(printed).toEqual(['warn [default] opened "/verify-email?a=1&token=***"']);
    expect(JSON.stringify([printedMeta, handedToShell])).not.toContain("s3cret");
    expect(printedMeta).toEqual([{ from: "https://velmora.example/reset-password?token=***#top" }]);
  });
});

describe("the bootstrap", () => {
  test("in a browser: the build and the page, once", async () => {
    runInShell(undefined);
    await initDevConsole();
    // The exact list below shows that the second call adds no line. Neither are there lines about
    // capabilities or engine versions, as this page has no shell.
    await initDevConsole();
    expect(printed).toEqual([
      "info [default] [BUILD INFO] Release Channel: stable, Build Number: web, Version: web, Version Hash: web",
      `info [Routing/Bootstrap] Renderer bootstrapped at ${window.location.href}`,
    ]);
  });

  test("in the shell: its facts, its settings and its own entries, which never go back to it", async () => {
    // "DesktopMain" is also the scope given to a shell entry that names none. The page's own lines
    // have other scopes and are dropped, including the warning about the failed runtime info.
    localStorage.setItem("devLogScopes", "DesktopMain");
    const setDevLogConfig = vi.fn<NonNullable<DesktopShell["setDevLogConfig"]>>();
    runInShell({
      isDesktop: true,
      writeDevLog: async (entry) => handedToShell.push(entry),
      setDevLogConfig,
      // The bootstrap has to go on with its defaults after this failure; otherwise the relay and
      // the settings checked below would never be reached.
      getRuntimeInfo: async () => {
        throw new Error("gone");
      },
      // Calls back while the page is still subscribing, so the entry is there as soon as the
      // bootstrap ends.
      onDevLog(callback) {
        callback({ level: "warn", message: "window lost" });
        return undefined;
      },
    });
    await initDevConsole();
    expect(printed).toEqual(["warn [DesktopMain] window lost"]);
    // Would hold "window lost" if relayed entries were forwarded like the page's own.
    expect(handedToShell).toEqual([]);
    expect(setDevLogConfig).toHaveBeenCalledWith({
      enabled: true,
      levels: ["debug", "info", "warn", "error"],
      scopes: ["DesktopMain"],
    });
  });

  test("the shell's versions and capabilities are told", async () => {
    runInShell({
      isDesktop: true,
      getRuntimeInfo: async () => ({
        version: "2.4.0",
        buildHash: "",
        engineVersion: "140",
        capabilities: { setMemoryInformation: true },
      }),
    });
    await initDevConsole();
    // `buildNumber` was not told and keeps the default "web", while the empty `buildHash` turns
    // into "local-dev". The fifth line, with the page's address, is left out of the comparison.
    expect(printed.slice(0, 4)).toEqual([
      "info [default] [BUILD INFO] Release Channel: stable, Build Number: web, Version: 2.4.0, Version Hash: local-dev",
      "info [DesktopRuntime] Framework n/a, Engine 140, Runtime n/a",
      "info [ProcessUtilsDesktop] setMemoryInformation available.",
      "info [AppCrashedFatalReport] getLastCrash not supported.",
    ]);
  });
});
