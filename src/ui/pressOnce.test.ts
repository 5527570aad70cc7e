/*
 * Hands made-up press events to the handlers that `pressOnce` returns and counts how often the
 * action runs. Time comes from each event's own `timeStamp`, so no test waits or fakes a timer.
 */
import { expect, test, vi } from "vitest";
import { pressOnce } from "./pressOnce";

/**
 * Shared by all tests and never set back: the first `aPress` gets 10_000, the next 20_000.
 */
let now = 0;
/** Each is long after those of the test before. */
const aPress = (pointerType: string) => ({
  detail: 1,
  timeStamp: (now += 10_000),
  clientX: 300,
  clientY: 200,
  nativeEvent: { pointerType },
});

// Each row: title, pointer type, milliseconds until the second press, what differs in it, and how
// often the action should run in all.
test.each([
  ["the second press of a double click", "mouse", 400, { detail: 2 }, 1],
  ["another click at once, on what the first has brought", "mouse", 100, {}, 2],
  ["the second tap of a double one", "touch", 400, { clientX: 306 }, 1],
  ["a tap a moment later", "touch", 600, {}, 2],
  ["a quick tap on something else", "touch", 400, { clientY: 260 }, 2],
])("%s", (_, pointerType, later, changes, times) => {
  let done = 0;
  const first = aPress(pointerType);
  // What stands there by then is another button.
  pressOnce(() => (done += 1)).onClick(first);
  // `timeStamp` comes last, so a row can't override it: with 400, a first press at 10_000 is
  // followed by one at 10_400.
  pressOnce(() => (done += 1)).onClick({
    ...first,
    ...changes,
    timeStamp: first.timeStamp + later,
  });
  expect(done).toBe(times);
});

test("a key held down presses once, and what is on its way waits", () => {
  const preventDefault = vi.fn<() => void>();
  const button = pressOnce(() => {});
  button.onKeyDown({ key: "Enter", repeat: false, preventDefault });
  button.onKeyDown({ key: "Tab", repeat: true, preventDefault });
  expect(preventDefault).not.toHaveBeenCalled();
  button.onKeyDown({ key: "Enter", repeat: true, preventDefault });
  expect(preventDefault).toHaveBeenCalledOnce();

  const done: string[] = [];
  pressOnce(() => done.push("busy"), true).onClick(aPress("mouse"));
  expect(done).toEqual([]);
});

test("a key pressed twice presses once, and both buttons when Tab leads from one to the other", () => {
  const done: string[] = [];
  // Made once, so that the later presses count from the same moment: 200 and 400 ms after the
  // first.
  const key = { ...aPress(""), detail: 0, clientX: 0, clientY: 0 };
  const first = pressOnce(() => done.push("first"));
  const second = pressOnce(() => done.push("second"));
  first.onClick(key);
  first.onClick({ ...key, timeStamp: key.timeStamp + 200 });
  first.onKeyDown({ key: "Tab", repeat: false, preventDefault() {} });
  second.onClick({ ...key, timeStamp: key.timeStamp + 400 });
  expect(done).toEqual(["first", "second"]);
});
