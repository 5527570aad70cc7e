import { expect, test } from "vitest";
import { pressOnce } from "./pressOnce";

let now = 0;
/** Each is long after those of the test before. */
const aPress = () => ({ detail: 1, timeStamp: (now += 10_000), clientX: 300, clientY: 200 });

test.each([
  ["the second press of a double one", 400, { detail: 2 }, 1],
  ["the second tap, which the browser doesn't count", 400, { clientX: 306 }, 1],
  ["a press a moment later", 600, {}, 2],
  ["a quick press on something else", 400, { clientY: 260 }, 2],
])("%s", (_, later, changes, times) => {
  let done = 0;
  const first = aPress();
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
  const { timeStamp } = aPress();
  for (let later = 0; later < 2000; later += 30) {
    const repeated = { detail: 0, timeStamp: timeStamp + later, clientX: 0, clientY: 0 };
    pressOnce(() => done.push("held")).onClick(repeated);
  }
  pressOnce(() => done.push("busy"), true).onClick(aPress());
  expect(done).toEqual(["held"]);
});
