/*
 * Drives the hold with a plain object in place of a scrolling element. Its setter cuts places to
 * the list's limits, while `bounceTo` writes past them. The tests move or resize the view, let
 * `look` take note, and compare `isOn` and the place reached.
 */
import { expect, test } from "vitest";
import { createEndHold } from "./endHold";

/** A list in a view of 400 px, which begins at its end. */
function aView() {
  let scrollTop = 600;
  const view = {
    scrollHeight: 1000,
    clientHeight: 400,
    edge: 0,
    /** Some browsers tell places beyond the list while the view bounces. */
    bounceTo: (top: number) => void (scrollTop = top),
    getBoundingClientRect: () => ({ top: view.edge }),
    get scrollTop() {
      return scrollTop;
    },
    set scrollTop(top: number) {
      scrollTop = Math.max(0, Math.min(top, view.scrollHeight - view.clientHeight));
    },
  };
  const hold = createEndHold(40);
  // The first look takes over the view's height and sets the furthest place to 600; until then
  // both are 0.
  hold.look(view);
  return { view, hold };
}

// Steps add up from the furthest place: three of 1 px make 3, more than the 2 allowed. Coming back
// takes more than 2 px downwards with less than 40 px left, or at most 2 px left.
test.each<[what: string, steps: readonly number[], isHeld: boolean]>([
  ["a finger that trembles", [-2, 2, -2], true],
  ["small steps upwards", [-1, -1, -1], false],
  ["a way up that ends near the end", [-300, 290], true],
  ["a way down that doesn't", [-300, 250], false],
  ["a trembling near the end", [-20, 2, -1, 1], false],
  ["the way back to it", [-20, 1, 1, 1], true],
  ["the very end", [-3, 3], true],
])("after %s (%j) a reader is held: %j", (_, steps, isHeld) => {
  const { view, hold } = aView();
  for (const step of steps) {
    view.scrollTop += step;
    hold.look(view);
  }
  expect(hold.isOn).toBe(isHeld);
});

test("who leaves slowly gets away, whatever comes meanwhile", () => {
  const { view, hold } = aView();
  for (let message = 1; message <= 3; message += 1) {
    expect(hold.isOn).toBe(true);
    view.scrollTop -= 1;
    hold.look(view);
    view.scrollHeight += 50;
    // `goToEnd` keeps the pixels already gone: the view stands at 649, then 698, and the third
    // step makes 3, which lets go at 697.
    if (hold.isOn) hold.goToEnd(view);
  }
  expect(hold.isOn).toBe(false);
  expect(view.scrollTop).toBe(697);
});

test.each<[when: string, places: readonly number[]]>([
  ["while the view still bounces", [630, 660, 630]],
  ["after it has bounced", [630, 660, 620, 600]],
])("who comes to the end with a flick sees what is written %s", (_, places) => {
  const { view, hold } = aView();
  for (const top of [300, 500, ...places]) {
    view.bounceTo(top);
    hold.look(view);
  }
  view.scrollHeight += 50;
  hold.look(view);
  expect(hold.isOn).toBe(true);
  hold.goToEnd(view);
  expect(view.scrollTop).toBe(650);
});

test("a short list that bounces at its top leads nobody to its end", () => {
  const { view, hold } = aView();
  view.scrollHeight = 430;
  // Taken as it is, the way from -50 to 0 would be 50 px downwards with 30 px left, enough to hold
  // him; cut to the list, both places are 0.
  for (const top of [30, 0, -50, 0]) {
    view.bounceTo(top);
    hold.look(view);
  }
  expect(hold.isOn).toBe(false);
});

test("a list that gets shorter, and longer again, has moved the view and not the reader", () => {
  const { view, hold } = aView();
  view.scrollHeight -= 40;
  // Taking off 0 still runs the setter, which cuts 600 to the new end at 560.
  view.scrollTop -= 0;
  hold.goToEnd(view);
  view.scrollHeight += 70;
  hold.look(view);
  expect(hold.isOn).toBe(true);
});

test("what a change of size or the list itself does to the view is nobody's wish", () => {
  const { view, hold } = aView();
  view.clientHeight = 700;
  view.scrollTop -= 0;
  view.clientHeight = 300;
  hold.look(view);
  expect([view.scrollTop, hold.isOn]).toEqual([300, true]);
  hold.goToEnd(view);
  expect(view.scrollTop).toBe(700);

  view.scrollTop -= 10;
  hold.look(view);
  // The view loses 200 px with the end 10 px away, so `look` adds 200 to 690.
  view.clientHeight = 100;
  hold.look(view);
  expect([view.scrollTop, hold.isOn], "a keyboard covers nothing that he reads").toEqual([
    890,
    false,
  ]);

  view.scrollTop = 100;
  hold.look(view);
  hold.move(view, 690);
  hold.look(view);
  expect(hold.isOn, "older messages have come in above").toBe(false);
});

test("what opens and closes above the view moves nothing that is read", () => {
  const { view, hold } = aView();
  view.scrollTop -= 50;
  hold.look(view);
  for (const [height, edge, top] of [
    [250, 150, 700],
    [400, 0, 550],
  ] as const) {
    Object.assign(view, { clientHeight: height, edge });
    // On closing, the setter cuts 700 to 600, but `look` starts from the 700 it noted and takes
    // off 150.
    view.scrollTop -= 0;
    hold.look(view);
    expect([view.scrollTop, hold.isOn]).toEqual([top, false]);
  }
});
