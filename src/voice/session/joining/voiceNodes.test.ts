import { afterEach, describe, expect, test, vi } from "vitest";
import { DEFAULT_APP_ORIGIN } from "../../../core/api/baseAddresses";
import { fetchVoiceNodes, probeNode, resolveVoiceJoinHints, toNodeRecord } from "./voiceNodes";
import { extractTrailingNumber, resolveVoiceServerLabel } from "./voiceServerLabel";
import { createDedicatedVoiceSocket, ensureSocketConnected } from "../line/voiceSocket";

type Answer = { status?: number; body?: unknown; afterMs?: number };

// Runs after a failing test too, so fake timers from the socket test can't stall a later one.
afterEach(() => {
  vi.useRealTimers();
});

/** Answers by the start of the address; what is not listed is unreachable. */
function aNetwork(answers: Record<string, Answer>): void {
  let now = 0;
  vi.spyOn(performance, "now").mockImplementation(() => now);
  vi.stubGlobal("fetch", async (url: string) => {
    // The first listed prefix that fits wins, so the keys of one network should not overlap unless
    // their order is meant.
    const known = Object.keys(answers).find((start) => url.startsWith(start));
    if (!known) {
      throw new TypeError("Failed to fetch");
    }
    const { status = 200, body, afterMs = 0 } = answers[known]!;
    // Sets the clock rather than adding to it. Pings that run side by side share this one value,
    // so differing delays in one network would disturb each other.
    now = afterMs;
    return { ok: status === 200, status, json: async () => body };
  });
}

describe("the list of nodes", () => {
  // The refusal carries a usable list on purpose: the status alone must discard it. The null
  // answer becomes a network with no entries, where fetch throws.
  test.each([
    { what: "an empty list", answer: { body: { nodes: [] } } },
    { what: "a bare list", answer: { body: [{ nodeId: "a" }] } },
    { what: "a refusal", answer: { status: 500, body: { nodes: [{ nodeId: "a" }] } } },
    { what: "nothing", answer: null },
  ])("$what leaves the gateway's own address", async ({ answer }) => {
    // The empty prefix fits every address, so the test needn't know where the list is fetched
    // from.
    aNetwork(answer ? { "": answer } : {});
    expect((await fetchVoiceNodes()).map((node) => node.nodeId)).toEqual(["voice-default"]);
  });

  test.each([
    [{ region: "eu" }, null],
    [
      { nodeId: " MSK-1 ", wsUrl: "wss://a.example/" },
      {
        nodeId: "msk-1",
        region: "unknown",
        wsUrl: "wss://a.example",
        pingUrl: "https://a.example/api/voice/ping",
      },
    ],
    [{ nodeId: "b" }, { nodeId: "b", region: "unknown", wsUrl: null, pingUrl: null }],
  ])("an entry %o", (raw, node) => {
    expect(toNodeRecord(raw)).toEqual(node);
  });
});

// The nodes b and c answer in 0 ms, which is raised to 1, so their ids break the tie. The 404 of a
// and the unlisted d both become Infinity and are ordered by id as well, which gives b, c, a, d.
test("the nearest node comes first, those out of reach last", async () => {
  const nodes = ["b", "a", "d", "c"].map((nodeId) => ({ nodeId, pingUrl: `https://${nodeId}` }));
  aNetwork({
    "https://c": {},
    "https://b": {},
    "https://a": { status: 404 },
    "http://": { body: { nodes } },
  });
  const { preferredNodeIds, nodes: ranked } = await resolveVoiceJoinHints();
  expect(preferredNodeIds).toEqual(["b", "c", "a", "d"]);
  expect(ranked.map((node) => node.rttMs)).toEqual([1, 1, Infinity, Infinity]);
});

test("a ping is the time until the answer begins", async () => {
  aNetwork({ "https://a": { afterMs: 40 } });
  // The clock goes from 0 to 40 during the fetch. A null address gives Infinity without any
  // request.
  expect([await probeNode("https://a"), await probeNode(null)]).toEqual([40, Infinity]);
});

describe("the label of the server in use", () => {
  const nodes = [
    { nodeId: "msk-2", region: "", wsUrl: "https://a.example", pingUrl: null },
    { nodeId: "nsk-a", region: "novosibirsk", wsUrl: "https://b.example", pingUrl: null },
    { nodeId: "fra-1", region: "eu-central", wsUrl: "https://c.example", pingUrl: null },
    { nodeId: "voice-default", region: "unknown", wsUrl: "https://d.example", pingUrl: null },
  ];
  // The first row matches its node only once the scheme and the slash are normalised. "nsk-a" ends
  // in no number and its host has no digits, so NSK falls back to 1. "eu-central" shortens to EUC,
  // while "unknown" gives UNK without a number. The last two addresses match no node: the numeric
  // host supplies its first run of digits, 10, and the empty one has no label.
  test.each([
    ["wss://a.example/", "MSK #2"],
    ["https://b.example", "NSK #1"],
    ["https://c.example", "EUC #1"],
    ["https://d.example", "UNK"],
    [DEFAULT_APP_ORIGIN, "NSK #1"],
    ["http://10.0.0.5", "VOICE #10"],
    ["", null],
  ])("%s is %s", (socketUrl, label) => {
    expect(resolveVoiceServerLabel({ socketUrl, nodes })).toBe(label);
  });

  // A number counts only after a hyphen, an underscore or the start of the text; leading zeros go,
  // and zero itself is no number.
  test.each([
    ["voice_12", "12"],
    ["node-07", "7"],
    ["voice12", null],
    ["voice-0", null],
  ])("%s is number %s", (name, number) => {
    expect(extractTrailingNumber(name)).toBe(number);
  });
});

describe("a voice server's socket", () => {
  // Holds one listener for each event, so the size of the map shows whether everything was
  // unsubscribed.
  function aSocket(connected = false) {
    const listeners = new Map<string, (...values: never[]) => void>();
    return {
      connected,
      on: (event: string, listener: (...values: never[]) => void) => listeners.set(event, listener),
      off: (event: string) => listeners.delete(event),
      connect: vi.fn<() => void>(),
      listeners,
    };
  }

  test("is a web address, and none without one", async () => {
    // Two slashes are trimmed to nothing, so this counts as an empty address.
    await expect(createDedicatedVoiceSocket("//")).rejects.toThrow("Voice socket URL is empty");
    const socket = await createDedicatedVoiceSocket("wss://a.example/");
    expect(socket.active).toBe(false);
    expect((socket.io as unknown as { uri: string }).uri).toBe("https://a.example");
  });

  test("that is connected is not asked again", async () => {
    const socket = aSocket(true);
    await expect(ensureSocketConnected(socket)).resolves.toBe(socket);
    expect(socket.connect).not.toHaveBeenCalled();
  });

  test("is waited for until it connects, fails or takes too long", async () => {
    vi.useFakeTimers();
    const [good, refused, slow] = [aSocket(), aSocket(), aSocket()];
    const waits = [good, refused, slow].map((socket) => ensureSocketConnected(socket));
    // Attached before any event is fired, so the rejections already have a handler when they
    // happen.
    const settled = Promise.allSettled(waits);
    good.listeners.get("connect")?.();
    refused.listeners.get("connect_error")?.(...([{ message: "closed" }] as never[]));
    // Only the third socket is still pending here; its time limit has to fall within these 8000 ms
    // or the next line would never settle.
    await vi.advanceTimersByTimeAsync(8000);
    expect(await settled).toMatchObject([
      { value: good },
      { reason: new Error("closed") },
      { reason: new Error("Voice socket connection timeout") },
    ]);
    expect([good, refused, slow].map((socket) => socket.listeners.size)).toEqual([0, 0, 0]);
  });
});
