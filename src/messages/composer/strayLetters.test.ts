/*
 * Checks where the keyboard goes when a key is pressed outside the text it may be meant for. The
 * page is bare markup at which keys, clicks and mouse releases are fired, and the outcome is read
 * from document.activeElement. The listeners are put on once for the whole run, and the module
 * behind them remembers the last press and the last text between tests. So a press has to follow
 * the new page before a test begins, or the field chosen on the old page would still hold.
 */
import { fireEvent } from "@testing-library/react";
import { beforeAll, beforeEach, expect, test } from "vitest";
import { gatherStrayLetters } from "./strayLetters";

let cover: Element | null;
/** So much of a tall correction lies above the list's lower edge. */
let correctionInSight: number;
const CORRECTION_X = 7;
const FIELD = ".message-field textarea";
const field = () => document.querySelector(FIELD) as HTMLElement;
const isWritten = () => document.activeElement === field();

beforeAll(() => {
  // The test's page has no places.
  document.elementFromPoint = (x, y) => {
    // A correction's box is 0 wide at x 7, so it is looked for there; the other fields have an
    // empty box and are looked for at x 0. With a height of 240 the points asked for are at 20,
    // 120 and 220: a correctionInSight of 40 leaves the first of them, and 0 leaves none.
    const isCorrection = x === CORRECTION_X && y < correctionInSight;
    return cover ?? document.querySelector(isCorrection ? ".message-editor textarea" : FIELD);
  };
  // One of the listeners sits on document.body itself, so a test may replace what is in the body
  // but not the body. A second call would let every key be handled twice.
  gatherStrayLetters();
});
beforeEach(() => {
  cover = null;
  openChat();
  press();
});

function openChat(): void {
  document.body.innerHTML = `
    <button></button><select></select><ul role="menu"><li><button></button></li></ul>
    <div class="message-field"><textarea></textarea></div>`;
}
function openCorrection() {
  document.body.insertAdjacentHTML("afterbegin", "<p class='message-editor'><textarea></textarea>");
  const [correction, own] = document.querySelectorAll("textarea");
  correction!.getBoundingClientRect = () => new DOMRect(CORRECTION_X, 0, 0, 240);
  correctionInSight = 240;
  return { correction: correction!, own: own! };
}
const press = () => fireEvent.click(document.body);
const type = (key: string, where = "body", more = {}) =>
  fireEvent.keyDown(document.querySelector(where)!, { key, ...more });

test("a letter or a pasted text that nothing takes goes to the open chat", () => {
  for (const [key, where] of [[" "], ["ArrowDown"], ["a", "select"], ["a", "li button"]] as const) {
    type(key, where);
    expect(isWritten(), `${key} ${where}`).toBe(false);
    press();
  }
  type("c", "body", { code: "KeyC", ctrlKey: true });
  expect(isWritten()).toBe(false);
  // On a Russian layout the V key gives another letter, so a paste has to be known by its code and
  // not by its key.
  type("м", "body", { code: "KeyV", ctrlKey: true });
  expect(isWritten()).toBe(true);
  // Otherwise the next check would pass by the focus that the paste has left.
  field().blur();
  type("a", "button");
  expect(isWritten()).toBe(true);
});

test("the comments of a post and a ticket are chats, too", () => {
  for (const chat of ["comment-field", "ticket-answer"]) {
    document.body.innerHTML = `<div class="${chat}"><textarea></textarea></div>`;
    const text = document.querySelector("textarea")!;
    // This markup has no .message-field, so the replaced elementFromPoint would find nothing and
    // the text would count as covered.
    cover = text;
    press();
    type("a");
    expect(document.activeElement, `in a ${chat}`).toBe(text);
  }
});

test("whoever corrects a message writes on there, and puts a space between his words", () => {
  const { correction, own } = openCorrection();
  const writeOn = (text: HTMLTextAreaElement, key: string): Element | null => {
    // Focus and blur leave this text remembered as the one written in last, while the keyboard is
    // back at the body.
    text.focus();
    text.blur();
    press();
    type(key);
    return document.activeElement;
  };
  expect(writeOn(correction, "a")).toBe(correction);
  expect(writeOn(own, " "), "it is empty: the space scrolls").toBe(document.body);
  own.value = "Привет";
  expect(writeOn(own, " ")).toBe(own);
  expect(writeOn(own, "a")).toBe(own);
  own.blur();
  // Tab sets the time of the last writing to -Infinity. The field still holds a word, but the
  // space no longer falls within a sentence.
  type("Tab");
  type(" ", "button");
  expect(document.activeElement, "he has gone to the button by the keyboard").toBe(document.body);
});

test("Enter after a press beside it sends what is half-written, and else belongs to what has the keyboard", () => {
  document.body.insertAdjacentHTML(
    "beforeend",
    "<p tabindex='-1'>Ау</p><a href='#'></a><ul role='menu' tabindex='-1'>",
  );
  const text = field() as HTMLTextAreaElement;
  const received: string[] = [];
  text.addEventListener("keydown", ({ key }) => received.push(key));
  const enterAfter = (
    where: string,
    { value = "Привет", isPressed = true, marks = false, by = [] as string[] } = {},
  ) => {
    received.length = 0;
    text.focus();
    text.value = value;
    press();
    document.querySelector<HTMLElement>(where)!.focus();
    // The listener for mouseup takes document.activeElement as what was pressed, so the focus must
    // come first.
    if (isPressed) fireEvent.mouseUp(document.querySelector(where)!);
    fireEvent.click(document.querySelector(where)!);
    if (marks) document.getSelection()!.selectAllChildren(document.querySelector(where)!);
    // The focus on the button clears what was pressed, and coming back to the paragraph does not
    // restore it.
    for (const next of by) document.querySelector<HTMLElement>(next)!.focus();
    type("Enter", where);
    return received.length > 0 && isWritten();
  };
  expect(enterAfter("p")).toBe(true);
  expect(enterAfter("button"), "his microphone stays shut").toBe(true);
  expect(enterAfter("p", { value: "" }), "nobody writes").toBe(false);
  expect(enterAfter("p", { isPressed: false }), "he has gone there by the keyboard").toBe(false);
  expect(enterAfter("p", { by: ["button", "p"] }), "he has come back by the keyboard").toBe(false);
  const talk = (event: Event): void => event.preventDefault();
  // The document's capture phase runs before the body's, so sendFromBeside finds the default
  // already prevented. Once keeps the later cases free of it.
  document.addEventListener("keydown", talk, { capture: true, once: true });
  expect(enterAfter("p"), "he talks by it").toBe(false);
  expect(enterAfter("[role=menu]")).toBe(false);
  expect(enterAfter("a"), "it leads elsewhere").toBe(false);
  expect(enterAfter("p", { marks: true }), "he has marked words").toBe(false);
  cover = document.body;
  expect(enterAfter("p"), "beneath a window").toBe(false);
});

test("a correction that is out of sight takes no new words", () => {
  const { correction, own } = openCorrection();
  correctionInSight = 0;
  correction.focus();
  type("a", ".message-editor textarea");
  expect(document.activeElement, "he has looked something up").toBe(correction);
  press();
  correctionInSight = 40;
  type("a", ".message-editor textarea");
  expect(document.activeElement, "he corrects its first line").toBe(correction);
  // The keyboard is still in the correction. It can be moved because the press above has marked
  // the correction as left; without a press, as in the first case, it stays.
  correctionInSight = 0;
  type("a", ".message-editor textarea");
  expect(document.activeElement, "a button has led to the newest messages").toBe(own);
  correction.focus();
  correction.blur();
  press();
  type("a");
  expect(document.activeElement).toBe(own);
});

test("the key to talk by is no letter, and nothing is written beneath a window", () => {
  const talk = (event: Event): void => event.preventDefault();
  window.addEventListener("keydown", talk, { capture: true, once: true });
  type("v");
  expect(isWritten()).toBe(false);
  cover = document.body;
  type("a");
  expect(isWritten()).toBe(false);
});

test("a chat that comes up while somebody writes waits for a press", () => {
  // A key typed inside a field fixes that field as the chosen one, too. The next page has a
  // different element, which doesn't match it.
  type("a", "textarea");
  openChat();
  type("b");
  expect(isWritten(), "his own has gone").toBe(false);
  press();
  type("c");
  expect(isWritten()).toBe(true);
  fireEvent.popState(window);
  openChat();
  type("c");
  expect(isWritten(), "he has gone back").toBe(true);

  document.body.innerHTML = "";
  press();
  // Without a field the choice becomes null, which differs from undefined: it counts as made, and
  // refuses the field that comes up next.
  type("d");
  openChat();
  type("e");
  expect(isWritten(), "it has come in the middle of his word").toBe(false);
});
