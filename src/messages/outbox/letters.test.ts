/*
 * Checks how waiting letters go out and how a read history settles them. Each case is a line of
 * shorthand: aLetter and letters turn it into letters, nextSteps or settledBy works on them, and
 * lineOf writes the outcome back as text to compare.
 */
import { expect, test } from "vitest";
import { aMessage } from "../aMessage.testing";
import { nextSteps, settledBy } from "./letters";
import type { Letter } from "./letters";

/** The connection that stands. */
const NOW = 2;

/**
 * "да@1" went into the first connection, "да" into none yet; "!" marks one that is overdue. "+7" is a file
 * without words.
 */
const aLetter = (text: string, number: number): Letter => {
  // A "!" counts only after a connection: without "@" the words themselves would take it in.
  const [, words = "", sentIn, overdue] = /^([^@]+)(?:@(\d))?(!)?$/.exec(text) ?? [];
  const [content = "", file] = words.split("+");
  return {
    number,
    to: { key: "channel:5", room: "channel:5", page: () => Promise.reject(), send() {} },
    message: { content, files: file ? [{ key: `/uploads/${file}?name=я`, name: "я" }] : [] },
    afterId: 10,
    sentIn: sentIn ? Number(sentIn) : null,
    isOverdue: Boolean(overdue),
    losses: 0,
    state: "waiting",
  };
};
/**
 * The index from map becomes the letter's number, so equal texts stay distinct.
 */
const letters = (line: string): Letter[] => line.split(" ").map(aLetter);
/**
 * A null sentIn leaves no mark, so a letter that is free to go out again reads as bare words.
 */
const lineOf = (list: readonly Letter[]): string =>
  list
    .map(({ message, sentIn, state }) =>
      [
        message.content || message.files[0]?.key,
        sentIn && `@${sentIn}`,
        state === "refused" && " refused",
      ]
        .filter(Boolean)
        .join(""),
    )
    .join(" ");

// A letter from an earlier connection holds back those behind it until the history is read; one
// under way in this connection doesn't.
test.each([
  ["раз два", "раз два", false],
  ["раз@2 два", "два", false],
  ["раз@1 два", "", true],
  ["раз два@1 три", "раз", true],
  ["раз@2! два", "два", true],
])("of %j goes out %j", (waiting, sent, needsHistory) => {
  const steps = nextSteps(letters(waiting), NOW);
  expect([lineOf(steps.send), steps.needsHistory]).toEqual([sent, needsHistory]);
});

// Every letter has afterId 10, so messages 9 and 10 settle nothing. With "да@1 нет@1", message 12
// takes "да" by its words, which leaves the edited 11 for "нет".
test.each([
  ["lost with an earlier connection", "раз@1 два@1", [], "раз два"],
  ["one of two equal texts has arrived", "да@1 да@1", ["11 да"], "да"],
  ["the same words are older", "да@1", ["10 да"], "да"],
  ["the same words come from elsewhere", "да", ["11 да"], "да"],
  ["still under way", "да@2", [], "да@2"],
  ["refused", "да@2! нет@2!", ["11 нет"], "да@2 refused"],
  ["edited since", "да@1", ["11 нет edited"], ""],
  ["edited since, beside one that is as it was", "да@1 нет@1", ["11 ну edited", "12 да"], ""],
  ["an edited one is older", "да@1", ["9 нет edited"], "да"],
  ["another file has come from elsewhere", "+7@1", ["11 +8"], "/uploads/7?name=я"],
  ["the file has come", "+7@1", ["11 +8", "12 +7"], ""],
])("after the history was read: %s", (_, waiting, history, left) => {
  // The fileUrl has no "?name=", unlike the letter's key, yet "+7" must still match.
  const own = history.map((line) => {
    const [id, words = "", editedAt] = line.split(" ");
    const [content, file] = words.split("+");
    return aMessage({ id: Number(id), content, editedAt, fileUrl: file && `/uploads/${file}` });
  });
  const settled = settledBy(letters(waiting), { own, newestId: 11, connection: NOW });
  expect(lineOf(settled.left)).toBe(left);
});
