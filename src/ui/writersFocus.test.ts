import { fireEvent } from "@testing-library/react";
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
    <div class="message-list" tabindex="0"><p id="message" tabindex="-1">Привет</p></div>
    <a id="site" href="/terms/" target="_blank"></a>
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
  expect(takesKeyboard("answer"), "to a call in the open dialog").toBe(false);
  expect(takesKeyboard("text", { button: 2 })).toBe(false);
  expect(["link", "search", "text", "toast"].filter((id) => !takesKeyboard(id))).toEqual([]);
  expect(takesKeyboard("search", { button: 2 }), "one pastes there").toBe(true);
  expect(takesKeyboard("mute", { pointerType: "touch" })).toBe(true);
  document.querySelector("textarea")!.blur();
  expect(takesKeyboard("mute"), "nobody writes").toBe(true);
  const closeMenu = (): void => document.querySelector("textarea")!.focus();
  document.addEventListener("pointerdown", closeMenu, { once: true });
  expect(takesKeyboard("mute"), "the press closes a menu, too").toBe(false);
});

test("a button that leads elsewhere, or stands among those of a talk with a key, takes the keyboard along", () => {
  for (const id of ["friend", "camera"]) {
    document.getElementById(id)!.click();
    expect(document.activeElement?.id).toBe(id);
  }
  document.getElementById("leave")!.click();
  expect(document.activeElement?.id, "there is no key to talk by any more").toBe("camera");
});

test("what needs the whole press gives the keyboard back at its end, unless it has marked or opened something", () => {
  const pressWhole = (id: string, { from = "textarea", opensMenu = false } = {}) => {
    const target = document.getElementById(id)!;
    document.querySelector<HTMLElement>(from)!.focus();
    expect(takesKeyboard(id)).toBe(true);
    target.focus();
    if (id === "marked") document.getSelection()!.selectAllChildren(target);
    if (opensMenu) fireEvent.contextMenu(target);
    fireEvent.pointerUp(target);
    return document.activeElement?.tagName;
  };
  for (const id of ["person", "message", "site"])
    expect(pressWhole(id), `after ${id}`).toBe("TEXTAREA");
  expect(pressWhole("message", { opensMenu: true }), "by the control key on a Mac").toBe("P");
  expect(pressWhole("message", { from: "#search" }), "he has found what he searched for").toBe("P");
  document.getElementById("message")!.id = "marked";
  expect(pressWhole("marked"), "a key copies it").toBe("P");
});
