/*
 * Checks which presses count and which are dropped, because they repeat the one before or hit
 * something that has just come under the hand. A fresh Shop is rendered before each test, and its
 * handlers write to the shared list done. The tests move a fake clock between gestures, so the
 * pauses between them are exact; times in the comments are milliseconds on that clock.
 */
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { useState } from "react";
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { aimAt, comeDown, comeUnderHand, lift, press, useHand } from "./aHand.testing";
import { Form, SubmitButton } from "./forms/Form";
import { asNewcomer } from "./newcomers";
import { pressOnce } from "./pressOnce";

const ANSWER_MS = 1000;
let done: string[];

beforeAll(() => {
  vi.useFakeTimers();
  useHand();
});
beforeEach(() => {
  // Events report the time of performance.now, so that their stamps and the clock the tests move
  // can be compared.
  vi.spyOn(Event.prototype, "timeStamp", "get").mockImplementation(() => performance.now());
  done = [];
  render(<Shop />);
});
afterEach(() => {
  // The hand of the test before has gone.
  vi.advanceTimersByTime(60_000);
  cleanup();
});
afterAll(() => void vi.useRealTimers());

/** What asks a slow service, by a button that means something else afterwards, and by a form that is emptied. */
function Shop() {
  const [isBuying, setBuying] = useState(false);
  const [isOpen, setOpen] = useState(false);
  const [amount, setAmount] = useState("50");
  const answer = () => new Promise((resolve) => setTimeout(resolve, ANSWER_MS));
  const buy = async (): Promise<void> => {
    // Noted before the answer, so done counts the requests that were started, not those that were
    // answered.
    done.push("buy");
    setBuying(true);
    await answer();
    setBuying(false);
  };
  const give = async (): Promise<void> => {
    done.push(`give ${amount}`);
    await answer();
    setAmount("");
  };
  return (
    <>
      <button {...pressOnce(() => void buy(), isBuying)}>Купить</button>
      <button {...pressOnce(() => done.push("sell"))}>Продать</button>
      <button aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
        Склад
      </button>
      <Form onSubmit={give}>
        <input value={amount} onChange={({ target }) => setAmount(target.value)} />
        <SubmitButton>Подарить</SubmitButton>
      </Form>
    </>
  );
}

const button = (name: string) => screen.getByRole("button", { name });
/**
 * The async variant lets promises go on between timers, which buy and give need to get past their
 * await; act then applies the state they set.
 */
const wait = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));

function pressEnter(target: HTMLElement): void {
  target.focus();
  const submit = target.closest("form")?.querySelector("button");
  // fireEvent gives false when a handler has prevented the key's default, and then no click
  // follows, as in a browser. Inside a form Enter clicks the form's first button.
  if (fireEvent.keyDown(target, { key: "Enter" })) fireEvent.click(submit ?? target);
}

test.each<[by: string, press: () => void, expected: string]>([
  ["the mouse", () => press(button("Купить")), "buy"],
  ["a finger", () => press(button("Купить"), { pointerType: "touch" }), "buy"],
  ["Enter", () => pressEnter(button("Купить")), "buy"],
  ["the mouse, in a form", () => press(button("Подарить")), "give 50"],
  ["Enter, in a field", () => pressEnter(screen.getByRole("textbox")), "give 50"],
])(
  "a press just after a late answer only repeats the one before: by %s",
  async (_, pressIt, expected) => {
    // The answer comes at 1000. The press at 1200 is dropped and the one at 1600 counts.
    pressIt();
    await wait(ANSWER_MS);
    await wait(200);
    pressIt();
    expect(done).toEqual([expected]);
    await wait(400);
    pressIt();
    // Only the length is compared, as the form has been emptied by then and its second entry is no
    // longer "give 50".
    expect(done).toHaveLength(2);
  },
);

test("nor does a hand that has come down before the answer and is lifted after it", async () => {
  const target = button("Купить");
  press(target);
  await wait(ANSWER_MS - 100);
  // Down at 900, answer at 1000, up at 1600. A whole press at 1600 would count, so the moment of
  // lifting can't be what decides.
  comeDown(target);
  await wait(700);
  lift(target);
  expect(done).toEqual(["buy"]);
});

test("nor does one just after an answer that a slow phone has drawn late", async () => {
  const frames = vi.spyOn(window, "requestAnimationFrame");
  // Each frame comes 400 late, so the wait has to start from the drawing: 700 after the answer is
  // still too early here, and 1000 is enough.
  frames.mockImplementation((draw) => Number(setTimeout(draw, 400)));
  press(button("Купить"));
  await wait(ANSWER_MS);
  await wait(700);
  press(button("Купить"));
  expect(done).toEqual(["buy"]);
  await wait(300);
  press(button("Купить"));
  expect(done).toEqual(["buy", "buy"]);
  // What is drawn late of this one is no matter of the next.
  await wait(300);
  aimAt(button("Продать"));
  press(button("Продать"));
  await wait(550);
  press(button("Продать"));
  expect(done).toEqual(["buy", "buy", "sell", "sell"]);
  frames.mockRestore();
});

test("whoever writes on in between means his next press", async () => {
  const field = screen.getByRole("textbox");
  pressEnter(field);
  await wait(ANSWER_MS);
  // Typing shows that the user has seen the emptied field, so Enter counts without any wait.
  fireEvent.input(field, { target: { value: "7" } });
  pressEnter(field);
  expect(done).toEqual(["give 50", "give 7"]);
});

test("what has come under a resting mouse takes a press when it was there for a moment", async () => {
  aimAt(document.body);
  await wait(2000);
  const row = button("Продать");
  comeUnderHand(row);
  // The button has been under the mouse for 400 at the first press, which is dropped, and for 600
  // at the second, which counts. A dropped press therefore doesn't start the wait anew.
  await wait(400);
  press(row);
  expect(done).toEqual([]);
  await wait(200);
  press(row);
  expect(done).toEqual(["sell"]);
  // He has read for long before he pressed.
  await wait(20_000);
  press(row);
  await wait(1000);
  // An earlier press that counted is no licence for what arrives later: after 200 this one is
  // dropped.
  comeUnderHand(button("Купить"));
  await wait(200);
  press(button("Купить"));
  expect(done).toEqual(["sell", "sell"]);
});

test("a finger that has slipped or scrolled presses at once, and a key that is held down presses too", async () => {
  const target = button("Продать");
  comeDown(target, { pointerType: "touch" });
  // The browser has taken the touch over, so no press came of it and the next one repeats nothing.
  fireEvent(target, new Event("pointercancel", { bubbles: true }));
  press(target, { pointerType: "touch" });
  expect(done).toEqual(["sell"]);

  await wait(1000);
  // One real key press and two repeats, 300 apart; together with the lift they add a single
  // "sell".
  for (const repeat of [false, true, true]) {
    fireEvent.keyDown(target, { key: " ", repeat });
    await wait(300);
  }
  lift(target);
  expect(done).toEqual(["sell", "sell"]);
});

test("a call can be answered as soon as it takes presses, and what is aimed at is pressed at once", async () => {
  const call = button("Продать");
  aimAt(document.body);
  await wait(100);
  asNewcomer(call);
  await wait(600);
  comeUnderHand(call);
  // Only 100 under the hand, but the button was announced as a newcomer 700 ago, and that time is
  // what counts for it.
  await wait(100);
  press(call);
  aimAt(button("Купить"));
  press(button("Купить"));
  expect(done).toEqual(["sell", "buy"]);
});

test("a double press opens one toast, and not the next one, which moves into its place", async () => {
  const [toast, next] = [button("Продать"), button("Купить")];
  // The second toast is just as old as the first, yet its age doesn't help it 100 after a press on
  // its neighbour.
  for (const newcomer of [toast, next]) asNewcomer(newcomer);
  await wait(600);
  aimAt(toast);
  press(toast);
  await wait(100);
  comeUnderHand(next);
  press(next);
  expect(done).toEqual(["sell"]);
});

test("a press without a hand is meant, wherever the hand has been", async () => {
  press(button("Купить"));
  await wait(ANSWER_MS + 100);
  // Dropped, as it comes 100 after the answer. The second "buy" stems from the mouse events below,
  // which no pointer event precedes.
  press(button("Купить"));
  await wait(0);
  // As screen readers do it, by browser.
  fireEvent.mouseDown(button("Купить"), { detail: 1 });
  fireEvent.click(button("Купить"), { detail: 1 });
  button("Продать").click();
  expect(done).toEqual(["buy", "buy", "sell"]);
});

test("a double press opens, and what was closed can be opened again at once", async () => {
  const store = button("Склад");
  const isOpen = () => store.ariaExpanded;
  press(store);
  // The second press would close what the first has opened, so it is dropped. After closing it is
  // the other way round: the press that follows at once opens again.
  press(store);
  expect(isOpen()).toBe("true");
  await wait(600);
  press(store);
  expect(isOpen()).toBe("false");
  press(store);
  expect(isOpen()).toBe("true");
});

test("a double press doesn't close a menu again, and selects a word in a search whose list is open", () => {
  render(
    <>
      <input role="combobox" aria-expanded aria-controls="found" />
      {/* oxlint-disable-next-line jsx-a11y/prefer-tag-over-role -- as people in a voice room are, to be dragged */}
      <div role="button" tabIndex={0} aria-expanded aria-label="Меню" />
    </>,
  );
  const takesSecond = (control: HTMLElement): boolean => {
    aimAt(control);
    press(control);
    // Gives whether the second press keeps its default action: the search needs it to select a
    // word, while the menu button must lose it.
    return comeDown(control);
  };
  expect(takesSecond(screen.getByRole("combobox"))).toBe(true);
  expect(takesSecond(button("Меню"))).toBe(false);
});
