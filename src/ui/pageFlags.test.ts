/*
 * Resizes a simulated phone and reads what is written on the body and the root element. The height
 * before the field gets the focus is the measure for each later one, so the order of calls
 * matters.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { followAppearance, followViewport } from "./pageFlags";

let end = (): void => {};
beforeEach(() => void vi.stubGlobal("matchMedia", () => ({ matches: true })));
afterEach(() => {
  // Listeners left on the window would answer the next test's resizes too.
  end();
  vi.unstubAllGlobals();
  document.body.replaceChildren();
});

/**
 * The size is set before the following starts, so that its first run takes this height as the
 * whole one.
 */
function aPhone(height: number) {
  const resize = (innerHeight: number, innerWidth = 360): string | undefined => {
    Object.assign(window, { innerHeight, innerWidth });
    window.dispatchEvent(new Event("resize"));
    return document.body.dataset.keyboard;
  };
  resize(height);
  end = followViewport();
  const field = document.body.appendChild(document.createElement("textarea"));
  return { resize, field };
}

test("the keyboard is there until the window has its height back", () => {
  const { resize, field } = aPhone(800);
  field.focus();
  resize(700);
  resize(560);
  // 700 is only 100 lower, so 800 remains the measure and 560 counts as a keyboard. Measured from
  // step to step, 140 and 120 would both be too little.
  expect(resize(440), "in steps").toBe("true");
  field.blur();
  expect(resize(400)).toBe("true");
  expect(resize(800)).toBe("false");
});

test("a keyboard stays while the phone is turned, or goes with it", () => {
  const { resize, field } = aPhone(700);
  field.focus();
  expect(resize(400)).toBe("true");
  // Turned, the whole height is the former width, 360: 160 leaves 200 for a keyboard, while 320
  // below leaves only 40.
  expect(resize(160, 700)).toBe("true");
  expect(resize(400)).toBe("true");
  expect(resize(320, 700)).toBe("false");
});

test("a keyboard that lies over the page leaves the page its part of the window", () => {
  const view = Object.assign(new EventTarget(), { height: 800, scale: 1, offsetTop: 0 });
  // Stubbed before `aPhone`, since `followViewport` takes the view to listen to when it is called.
  vi.stubGlobal("visualViewport", view);
  const { field } = aPhone(800);
  const { style } = document.documentElement;
  const show = (change: Partial<typeof view>): string[] => {
    Object.assign(view, change);
    view.dispatchEvent(new Event("resize"));
    return ["--visible-height", "--visible-top"].map((name) => style.getPropertyValue(name));
  };
  // 400 at scale 2 is still 800 of the page, and the offset counts only at scale 1.
  expect(show({ height: 400, scale: 2, offsetTop: 90 }), "by two fingers").toEqual([
    "800px",
    "0px",
  ]);
  field.focus();
  expect(show({ height: 440, scale: 1, offsetTop: 0 })).toEqual(["440px", "0px"]);
  expect(document.body.dataset.keyboard).toBe("true");
});

test("what else makes the window lower is no keyboard, also after one has come and gone", () => {
  const { resize, field } = aPhone(800);
  expect(resize(500)).toBe("false");
  field.focus();
  expect(resize(490)).toBe("false");
  expect(resize(250)).toBe("true");
  // 240 more than the keyboard's 250 means that it has gone, and 490 becomes the whole height.
  expect(resize(490)).toBe("false");
});

test("a theme that another tab has stored is worn here too", () => {
  end = followAppearance();
  localStorage.setItem("uiTheme", "light");
  // Browsers send this event only to other tabs, never to the one that stored the value.
  window.dispatchEvent(new StorageEvent("storage", { key: "uiTheme", newValue: "light" }));
  localStorage.removeItem("uiTheme");
  expect(document.body.dataset.theme).toBe("light");
});
