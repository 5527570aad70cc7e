import { expect, test } from "vitest";
import { pressOnce } from "./pressOnce";

let now = 0;
/** Each is long after those of the test before. */
const aPress = (pointerType: string) => ({
  detail: 1,
  timeStamp: (now += 10_000),
  clientX: 300,
  clientY: 200,
  nativeEvent: { pointerType },
});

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
  pressOnce(() => (done += 1)).onClick({
    ...first,
    ...changes,
    timeStamp: first.timeStamp + later,
  });
  expect(done).toBe(times);
});

test("a key held down presses once, and what is on its way waits", () => {
  const done: string[] = [];
  const key = { ...aPress(""), detail: 0, clientX: 0, clientY: 0 };
  for (let later = 0; later < 2000; later += 30) {
    pressOnce(() => done.push("held")).onClick({ ...key, timeStamp: key.timeStamp + later });
  }
  pressOnce(() => done.push("busy"), true).onClick(aPress("mouse"));
  expect(done).toEqual(["held"]);
});
