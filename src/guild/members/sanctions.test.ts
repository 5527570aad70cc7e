/*
 * Two tables pin down how the text of a duration field becomes a sanction, one for the member
 * list's dialog and one for the voice channels' dialog. They differ on an empty duration, on a
 * zero and on whether the reason is trimmed.
 */
import { expect, test } from "vitest";
import { sanctionOf, voiceSanctionOf } from "./sanctions";

/**
 * Expected of a permanent mute or deafening; a permanent ban carries no duration instead.
 */
const FOR_EVER = 13_140_000;

test.each([
  ["ban", "", {}],
  ["ban", "90", { durationMinutes: 90 }],
  ["mute", "", { durationMinutes: 10 }],
  ["deafen", "0", { durationMinutes: 0 }],
  ["mute", "1.5", { durationMinutes: 1 }],
  ["ban", "-", { durationMinutes: 0 }],
  ["kick", "", {}],
] as const)("from the member list, to %s with the duration '%s'", (action, minutes, expected) => {
  const typed = { reason: " ", durationMinutes: minutes };
  // toEqual takes an undefined property for a missing one, so {} stands for a sanction without a
  // duration. The blank reason comes back untrimmed.
  expect(sanctionOf(action, typed)).toEqual({ reason: " ", ...expected });
});

test.each([
  ["ban", "temporary", "1440", ["ban", { reason: "спам", durationMinutes: 1440 }]],
  ["ban", "temporary", "", ["ban", { reason: "спам", durationMinutes: 60 }]],
  ["ban", "temporary", "1.5", ["ban", { reason: "спам", durationMinutes: 1 }]],
  ["ban", "temporary", "1:30", ["ban", { reason: "спам", durationMinutes: 0 }]],
  ["ban", "permanent", "1440", ["ban", { reason: "спам" }]],
  ["deafen", "permanent", "60", ["deafen", { reason: "спам", durationMinutes: FOR_EVER }]],
  ["deafen", "disable", "60", ["undeafen", {}]],
  ["voice-mic", "temporary", "5", ["mute", { reason: "спам", durationMinutes: 5 }]],
  ["chat-lock", "permanent", "5", ["mute", { reason: "спам", durationMinutes: FOR_EVER }]],
  ["chat-lock", "disable", "5", ["unmute", {}]],
  ["kick", "temporary", "60", ["kick", { reason: "спам" }]],
] as const)(
  "from a voice channel, to %s in the mode %s for '%s'",
  (action, mode, minutes, expected) => {
    // The spaces around the reason must go here.
    expect(voiceSanctionOf(action, mode, { reason: " спам ", durationMinutes: minutes })).toEqual(
      expected,
    );
  },
);
