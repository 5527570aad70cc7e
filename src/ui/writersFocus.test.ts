/*
 * Checks who holds the keyboard after a press while a textarea has it. The listeners are put on
 * the window once and outlast the tests, whereas the page is built anew for each, with the
 * textarea focused. Simulated presses tell whether the browser would move focus; real clicks and
 * focus calls show where it ends up.
 */
import { beforeAll, beforeEach, expect, test } from "vitest";
import { aimAt, comeDown, useHand } from "./aHand.testing";
import { leaveFocusToWriters } from "./writersFocus";

beforeAll(() => {
  useHand();
  leaveFocusToWriters();
});
beforeEach(() => {
  document.body.innerHTML = `
    <textarea></textarea><button id="mute"></button><a id="link" href="/dm"></a><input id="search">
    <p id="text"></p><div id="person" role="button" tabindex="0" draggable="true"></div>
    <div data-takes-keyboard="true">
      <button id="camera"></button><button id="leave" data-takes-keyboard="false"></button>
    </div>
    <div data-newcomer><button id="toast"></button></div><button id="answer" data-newcomer></button>
    <button id="friend" data-takes-keyboard="true"></button>`;
  document.querySelector("textarea")!.focus();
});

/** Whether the browser would give it the keyboard. */
function takesKeyboard(id: string, how: { pointerType?: "touch"; button?: number } = {}): boolean {
  const target = document.getElementById(id)!;
  aimAt(target);
  return comeDown(target, how);
}

test("a press of the mouse beside a text leaves the keyboard there: the next space doesn't press again", () => {
  expect(takesKeyboard("mute")).toBe(false);
  // The button bears the newcomer mark itself, but the exemption is looked for from its parent on,
  // so it counts as an ordinary button. The toast's button has the mark on its parent and is
  // exempt.
  expect(takesKeyboard("answer"), "to a call in the open dialog").toBe(false);
  expect(takesKeyboard("text", { button: 2 })).toBe(false);
  // Filtering for those that fail names the culprits when the expectation breaks.
  expect(["link", "search", "text", "toast"].filter((id) => !takesKeyboard(id))).toEqual([]);
  expect(takesKeyboard("search", { button: 2 }), "one pastes there").toBe(true);
  expect(takesKeyboard("mute", { pointerType: "touch" })).toBe(true);
  document.querySelector("textarea")!.blur();
  expect(takesKeyboard("mute"), "nobody writes").toBe(true);
});

test("a button that leads elsewhere, or stands among those of a talk with a key, takes the keyboard along", () => {
  for (const id of ["friend", "camera"]) {
    document.getElementById(id)!.click();
    expect(document.activeElement?.id).toBe(id);
  }
  // The nearest mark decides: the button's own "false" hides the "true" of the box around it, so
  // focus stays where the last click put it.
  document.getElementById("leave")!.click();
  expect(document.activeElement?.id, "there is no key to talk by any more").toBe("camera");
});

test("what can be dragged takes the press, and gives the keyboard back", async () => {
  // Preventing the mousedown would stop the drag as well, so it goes through and the text is
  // focused again from a timeout.
  expect(takesKeyboard("person")).toBe(true);
  document.getElementById("person")!.focus();
  // Polled because that timeout runs only after the current task.
  await expect.poll(() => document.activeElement?.tagName).toBe("TEXTAREA");
});
