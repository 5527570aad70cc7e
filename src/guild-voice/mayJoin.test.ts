/*
 * Checks the join decision as a table, judging each row twice: as a channel that is merely shown,
 * and with explicit set, as when the user picks it. The shared fragments all speak of channel 1 or
 * of a call, so target 1 is the same room and target 2 another one.
 */
import { expect, test } from "vitest";
import { shouldRequestVoiceJoin } from "./mayJoin";
import type { VoiceJoinFacts } from "./mayJoin";

const inA = { currentVoiceChannelId: 1, voiceConnected: true };
const joiningA = { currentVoiceChannelId: 1, isVoiceConnecting: true };
const leftA = { currentVoiceChannelId: 1, voiceLeft: true };
/**
 * Without "as const" the owner would widen to string and no longer fit the type of the facts.
 */
const inCall = { activeSessionOwner: "dm" } as const;

// The type leaves explicit out of the rows because the test sets it itself. Having left holds back
// only the room that was left: after leaving 1, showing 1 does not join, but showing 2 does.
test.each<[string, Omit<VoiceJoinFacts, "explicit">, { shown: boolean; picked: boolean }]>([
  ["no channel", { targetChannelId: "abc" }, { shown: false, picked: false }],
  ["no id", { targetChannelId: -3 }, { shown: false, picked: false }],
  ["the first room", { targetChannelId: "1" }, { shown: true, picked: true }],
  ["the room one is in", { targetChannelId: 1, ...inA }, { shown: false, picked: false }],
  ["the room one is joining", { targetChannelId: 1, ...joiningA }, { shown: false, picked: false }],
  ["the room one has left", { targetChannelId: 1, ...leftA }, { shown: false, picked: true }],
  ["another room", { targetChannelId: 2, ...inA }, { shown: false, picked: true }],
  [
    "another one while joining",
    { targetChannelId: 2, ...joiningA },
    { shown: false, picked: true },
  ],
  ["another one after leaving", { targetChannelId: 2, ...leftA }, { shown: true, picked: true }],
  ["a room during a call", { targetChannelId: 2, ...inCall }, { shown: false, picked: true }],
  [
    "a room while the heads-up is the guild's",
    { targetChannelId: 2, activeSessionOwner: "guild" },
    { shown: true, picked: true },
  ],
])("joins %s when it is only shown and when the user picks it", (_, facts, expected) => {
  expect({
    shown: shouldRequestVoiceJoin(facts),
    picked: shouldRequestVoiceJoin({ ...facts, explicit: true }),
  }).toEqual(expected);
});
