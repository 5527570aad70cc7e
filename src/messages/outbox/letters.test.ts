import { expect, test } from "vitest";
import { aMessage } from "../aMessage.testing";
import { nextSteps, settledBy } from "./letters";
import type { Letter } from "./letters";

/** The connection that stands. */
const NOW = 2;

/** "да@1" went into the first connection, "да" into none yet; "!" marks one that is overdue. */
const aLetter = (text: string, number: number): Letter => {
  const [, content = "", sentIn, overdue] = /^([^@]+)(?:@(\d))?(!)?$/.exec(text) ?? [];
  return {
    number,
    to: { key: "channel:5", room: "channel:5", page: () => Promise.reject(), send() {} },
    message: { content, files: [] },
    afterId: 10,
    sentIn: sentIn ? Number(sentIn) : null,
    isOverdue: Boolean(overdue),
    state: "waiting",
  };
};
const letters = (line: string): Letter[] => line.split(" ").map(aLetter);
const lineOf = (list: readonly Letter[]): string =>
  list
    .map(({ message, sentIn, state }) =>
      [message.content, sentIn && `@${sentIn}`, state === "refused" && " refused"]
        .filter(Boolean)
        .join(""),
    )
    .join(" ");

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

test.each([
  ["lost with an earlier connection", "раз@1 два@1", [], "раз два"],
  ["one of two equal texts has arrived", "да@1 да@1", ["11 да"], "да"],
  ["the same words are older", "да@1", ["10 да"], "да"],
  ["the same words come from elsewhere", "да", ["11 да"], "да"],
  ["still under way", "да@2", [], "да@2"],
  ["refused", "да@2! нет@2!", ["11 нет"], "да@2 refused"],
])("after the history was read: %s", (_, waiting, history, left) => {
  const own = history.map((line) => {
    const [id, content] = line.split(" ");
    return aMessage({ id: Number(id), content });
  });
  const settled = settledBy(letters(waiting), { own, newestId: 11, connection: NOW });
  expect(lineOf(settled.left)).toBe(left);
});
