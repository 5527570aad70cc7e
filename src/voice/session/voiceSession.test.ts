/*
 * Checks the decisions of a voice session without a socket or a transport: facts go in, and a
 * plan, a flag or null comes out. The service's orders to move, end or migrate come first, then
 * what failing transports and slow networks lead to. The helpers build a payload that fits the
 * session, and a case overrides only what it is about, so a null can be traced to that change.
 */
import { describe, expect, test } from "vitest";
import {
  resolveVoiceTransportRecoveryPlan,
  shouldAttemptVoiceIceRestart,
  shouldForceRelayForVoiceConnection,
  shouldTriggerVoiceReconnect,
} from "./line/transportRecovery";
import {
  resolveVoiceEndPlan,
  resolveVoiceMigrationPlan,
  resolveVoiceMovePlan,
} from "./line/serviceOrders";
import type { VoiceScopeKey } from "./line/serviceOrders";

describe("a move", () => {
  // The case is spread last, so a null in it replaces the 8 instead of leaving it in place.
  const move = (payload: object) =>
    resolveVoiceMovePlan({
      payload: { channelId: 7, targetChannelId: 8, ...payload },
      currentChannelId: 7,
      activeVoiceSessionId: "s1",
      fallbackGuildId: 3,
      fallbackChannelName: "Голосовой",
    });

  // An order is dropped when it names another room or session, or leads to the room the user is
  // already in. The row with "x" shows that an unreadable target is not rescued by `toChannelId`.
  test.each([
    { channelId: 6 },
    { channelId: null },
    { targetChannelId: 7 },
    { targetChannelId: 0 },
    { targetChannelId: "x", toChannelId: 8 },
    { voiceSessionId: "s2" },
  ])("with %o is not for this session", (payload) => {
    expect(move(payload)).toBeNull();
  });

  test("takes what it does not say from the room", () => {
    // The text "7" matches the numeric channel 7; guild and channel name come from the two
    // fallbacks.
    expect(move({ channelId: "7" })).toEqual({
      targetChannelId: 8,
      targetGuildId: 3,
      channelName: "Голосовой",
      reasonMessage: "Вас переместили в другой голосовой канал.",
    });
    // Here the target is null, not unreadable, so `toChannelId` is used. The session id matches in
    // spite of the spaces around it.
    const told = { targetChannelId: null, toChannelId: 9, guildId: 4, toChannelName: "Игры" };
    expect(move({ ...told, voiceSessionId: " s1 ", reason: "Тише" })).toEqual({
      targetChannelId: 9,
      targetGuildId: 4,
      channelName: "Игры",
      reasonMessage: "Тише",
    });
  });
});

// With `requireVoiceSession` an end that names no session is ignored. A matching one fills its
// gaps: the reason becomes "ended" and the call id that of the active call.
test.each([
  { payload: { voiceSessionId: "s1" }, plan: { reason: "ended", callId: "c1" } },
  {
    payload: { voiceSessionId: "s1", callId: "c1", reason: "failed" },
    plan: { reason: "failed", callId: "c1" },
  },
  { payload: {}, plan: null },
  { payload: { voiceSessionId: "s1", callId: "c2" }, plan: null },
  { payload: { voiceSessionId: "s1", dialogId: 6 }, plan: null },
])("an end with $payload", ({ payload, plan }) => {
  expect(
    resolveVoiceEndPlan({
      payload: { dialogId: 5, ...payload },
      scopeKey: "dialogId",
      scopeId: 5,
      activeVoiceSessionId: "s1",
      activeCallId: "c1",
      requireVoiceSession: true,
    }),
  ).toEqual(plan);
});

describe("a migration", () => {
  // The computed key puts the 7 under the same scope that is asked about, so one helper serves
  // channels and calls.
  const migrate = (payload: object, scopeKey: VoiceScopeKey = "channelId") =>
    resolveVoiceMigrationPlan({
      payload: { [scopeKey]: 7, reason: "optimal_region", wsUrl: "wss://b.example", ...payload },
      scopeKey,
      scopeId: 7,
      activeVoiceSessionId: "s1",
      activeSocketUrl: "https://a.example",
      lastSeq: 4,
    });

  // `reasonCode` outweighs the valid `reason` beside it. The address on a.example counts as the
  // current server despite its other scheme and closing slash. With 4 as the last number, both 3
  // and 4 are too old.
  test.each([
    { channelId: 6 },
    { voiceSessionId: "s2" },
    { reasonCode: "rebalance" },
    { wsUrl: " " },
    { wsUrl: "wss://a.example/" },
    { seq: 3 },
    { seq: 4 },
  ])("with %o is not carried out", (payload) => {
    expect(migrate(payload)).toBeNull();
  });

  test("keeps the last number when it has none", () => {
    // The reason code is trimmed and put in lower case, and 5 is accepted because it is above 4.
    expect(migrate({ seq: 5, reasonCode: "Manual_Admin " })).toEqual({
      reason: "manual_admin",
      targetWsUrl: "wss://b.example",
      nextSeq: 5,
    });
    expect(migrate({})?.nextSeq).toBe(4);
  });

  // A channel's migration may leave the session out, as the test above does; a call's may not.
  test("of a call names its session", () => {
    expect(migrate({}, "dialogId")).toBeNull();
    expect(migrate({ voiceSessionId: "s1" }, "dialogId")).not.toBeNull();
  });
});

test("a transport that fails twice in a row brings the session down", () => {
  let failures = 0;
  // Each step feeds its failure count into the next, as a caller has to. "connecting" keeps the 1,
  // "disconnected" raises it to 2, and only then are reconnect and relay asked for.
  const ladder = ["connected", "failed", "connecting", "disconnected", "failed"].map((state) => {
    const plan = resolveVoiceTransportRecoveryPlan({ state, currentFailures: failures });
    failures = plan.nextFailures;
    return [failures, plan.shouldRestartIce, plan.shouldTriggerReconnect, plan.shouldForceRelay];
  });
  expect(ladder).toEqual([
    [0, false, false, false],
    [1, true, false, false],
    [1, false, false, false],
    [2, true, true, true],
    [3, true, true, true],
  ]);
});

test.each([
  { what: "too early", facts: { now: 9999 }, allowed: false },
  { what: "in time", facts: { now: 10_000 }, allowed: true },
  { what: "after the clock was set back", facts: { now: 1000 }, allowed: true },
  { what: "while one runs", facts: { now: 20_000, inFlight: true }, allowed: false },
  { what: "after the end", facts: { now: 20_000, sessionEligible: false }, allowed: false },
])("another ICE restart $what", ({ facts, allowed }) => {
  // The last restart was at 5000: 4999 ms later is refused, 5000 ms is enough. At 1000 the
  // difference is negative, and waiting for it to grow would block restarts for long.
  const transport = { transportId: "t", scopeId: 7, sessionEligible: true, lastAt: 5000 };
  expect(shouldAttemptVoiceIceRestart({ ...transport, ...facts })).toBe(allowed);
});

test("two failures lead to one reconnect", () => {
  const session = { scopeId: 7, sessionEligible: true };
  expect(shouldTriggerVoiceReconnect(session)).toBe(true);
  expect(shouldTriggerVoiceReconnect({ ...session, reconnectPending: true })).toBe(false);
});

// The network type is compared without regard to case, and a network that tells nothing about
// itself gets no relay.
test.each([
  [{ effectiveType: "3G" }, true],
  [{ saveData: true }, true],
  [{ effectiveType: "4g" }, false],
  [{}, false],
])("a network with %o goes through a relay: %s", (network, isForced) => {
  expect(shouldForceRelayForVoiceConnection(network)).toBe(isForced);
});
