import { cleanup, fireEvent, render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import type { UserEvent } from "@testing-library/user-event";
import { useState } from "react";
import { afterEach, beforeAll, beforeEach, expect, test } from "vitest";
import { Form, SubmitButton } from "./forms/Form";
import { guardPresses } from "./pressGuard";
import { pressOnce } from "./pressOnce";

beforeAll(guardPresses);
afterEach(cleanup);

let done: string[];
beforeEach(() => {
  done = [];
  render(<Shop />);
  // Another key: the presses of the test before are over.
  fireEvent.keyDown(document.body, { key: "Shift" });
});

/** What acts at once, and a form that has been answered before the second press. */
function Shop() {
  const [amount, setAmount] = useState("");
  return (
    <>
      <button {...pressOnce(() => done.push("buy"))}>Купить</button>
      <button {...pressOnce(() => done.push("sell"))}>Продать</button>
      <Form onSubmit={() => void done.push(`give ${amount}`)}>
        <input value={amount} onChange={(event) => setAmount(event.target.value)} />
        <SubmitButton>Подарить</SubmitButton>
      </Form>
      <textarea onKeyDown={() => done.push("line")} />
    </>
  );
}

const button = (name: string) => screen.getByRole("button", { name });
const field = () => screen.getAllByRole("textbox")[0]!;
const type = async (user: UserEvent, target: HTMLElement, keys: string) => {
  target.focus();
  await user.keyboard(keys);
};
const [buys, gives] = [["buy"], ["give "]];

test.each<[string, (user: UserEvent) => Promise<void>, string[]]>([
  ["two clicks", (user) => user.dblClick(button("Купить")), buys],
  [
    "two taps",
    (user) => user.pointer({ keys: "[TouchA][TouchA]", target: button("Купить") }),
    buys,
  ],
  ["Enter twice", (user) => type(user, button("Купить"), "{Enter}{Enter}"), buys],
  ["Enter held down", (user) => type(user, button("Купить"), "{Enter>5/}"), buys],
  ["two clicks that send a form", (user) => user.dblClick(button("Подарить")), gives],
  ["Enter twice in a field", (user) => type(user, field(), "{Enter}{Enter}"), gives],
  ["Enter held down in a field", (user) => type(user, field(), "{Enter>5/}"), gives],
])("once for %s", async (_, press, expected) => {
  await press(userEvent.setup());
  expect(done).toEqual(expected);
});

test("as often as meant", async () => {
  const user = userEvent.setup();
  await type(user, button("Купить"), "{Enter}{Tab}{Enter}");
  await type(user, field(), "5{Enter}0{Enter}");
  await user.type(screen.getAllByRole("textbox")[1]!, "{Enter>3/}");
  expect(done).toEqual(["buy", "sell", "give 5", "give 50", "line", "line", "line"]);
});

let clientX = 0;
/** The test's page knows no pointers, and no time but its own. */
function point(type: string, target: HTMLElement, how: { pointerType?: string; ago?: number }) {
  const event = new MouseEvent(type, { bubbles: true, clientX: (clientX += 1) });
  const { pointerType, ago = 0 } = how;
  const timeStamp = { value: event.timeStamp - ago };
  Object.defineProperties(Object.assign(event, { pointerType, isPrimary: true }), { timeStamp });
  fireEvent(target, event);
}

test("what is pressed without a hand is meant, wherever the hand has been", () => {
  point("pointerdown", button("Купить"), { pointerType: "touch" });
  // The finger has scrolled: no click comes of it.
  button("Продать").click();
  point("pointermove", button("Купить"), { pointerType: "mouse" });
  fireEvent.mouseDown(button("Продать"));
  button("Продать").click();
  expect(done).toEqual(["sell", "sell"]);
});

test("a mouse at rest presses what has replaced its aim, once seen, and not what has moved there", () => {
  const press = (ago: number, { isGone = true } = {}) => {
    const aim = document.body.appendChild(document.createElement("button"));
    point("pointermove", aim, { pointerType: "mouse", ago: ago + 100 });
    point("mouseover", aim, { ago: ago + 100 });
    if (isGone) aim.remove();
    point("mouseover", button("Продать"), { ago });
    fireEvent.mouseDown(button("Продать"), { detail: 1 });
    fireEvent.click(button("Продать"), { detail: 1 });
  };
  press(100);
  expect(done).toEqual([]);
  press(600, { isGone: false });
  expect(done).toEqual([]);
  press(600);
  expect(done).toEqual(["sell"]);
});
