/*
 * Renders a page whose button and paragraph open the same menu, at the button or at the pointer,
 * and checks by keyboard, mouse and touch how it closes, where the focus goes and which presses
 * get through. The entries write into one shared log, cleared before each test. StrictMode runs
 * the effects twice on mounting, so taking the focus and giving it back has to survive a repeat.
 */
import { cleanup, fireEvent, render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { StrictMode } from "react";
import { afterEach, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { aimAt, comeDown, lift, press, useHand } from "../aHand.testing";
import { FloatingMenu } from "./FloatingMenu";
import type { MenuEntry } from "./menuEntry";
import { useMenu } from "./useMenu";

const log = vi.fn<(what: string) => void>();
const focused = () => document.activeElement?.textContent;

/**
 * The first entry logs who has the focus while its action runs, which shows whether the focus went
 * back before the action or after it.
 */
const ENTRIES: (MenuEntry | null)[] = [
  { label: "Ответить", onPress: () => log(`answer from ${focused()}`) },
  null,
  { label: "Заглушить", staysOpen: true, onPress: () => log("mute") },
  {
    label: "Уведомления",
    entries: [
      { label: "Все", isChecked: true, onPress: () => log("all") },
      { label: "Никакие", onPress: () => log("none") },
    ],
  },
];

function Page() {
  const menu = useMenu();
  return (
    <>
      <button {...menu.button}>Ещё</button>
      <p {...menu.target}>Сообщение</p>
      {menu.at && <FloatingMenu at={menu.at} label="Меню" entries={ENTRIES} onClose={menu.close} />}
    </>
  );
}

beforeAll(useHand);
beforeEach(() => {
  log.mockClear();
  render(<Page />, { wrapper: StrictMode });
});
// Some tests end with the menu open; unmounting takes its portal and listeners away before the
// next page is drawn.
afterEach(cleanup);

/**
 * Asked for by name, as an open second menu has the same role.
 */
const isOpen = () => screen.queryByRole("menu", { name: "Меню" }) !== null;

test("the keyboard walks through a menu and its second one, and goes back to the button", async () => {
  const user = userEvent.setup();
  await user.tab();
  await user.keyboard("{Enter}");
  expect(focused()).toBe("Ответить");
  // Up from the first entry wraps round to the last, which is the branch; right then enters its
  // menu.
  await user.keyboard("{ArrowUp}{ArrowRight}");
  expect(focused()).toBe("Все");
  await user.keyboard("{ArrowUp}");
  expect(focused()).toBe("Никакие");
  await user.keyboard("{ArrowLeft}");
  expect(focused()).toBe("Уведомления");
  await user.keyboard("{Home}{Enter}");
  expect(log.mock.calls, "a dialog could give the focus back to the button").toEqual([
    ["answer from Ещё"],
  ]);
  expect(isOpen()).toBe(false);

  await user.keyboard("{Enter}{Escape}");
  expect([isOpen(), focused()]).toEqual([false, "Ещё"]);
});

test("the second press of a double one reaches nothing beneath the menu", () => {
  const button = screen.getByText("Ещё");
  press(button);
  aimAt(screen.getByText("Ответить"));
  press(screen.getByText("Ответить"));
  press(button);
  expect([isOpen(), log.mock.calls.length]).toEqual([false, 1]);
  aimAt(button);
  press(button);
  expect(isOpen()).toBe(true);
});

test("a menu at the pointer closes by the reader's hand, and not because the page scrolls", async () => {
  const user = userEvent.setup();
  const message = screen.getByText("Сообщение");
  fireEvent.contextMenu(message, { clientX: 40, clientY: 50 });
  expect(document.activeElement).toBe(screen.getByRole("menu"));
  fireEvent.scroll(message);
  fireEvent.click(screen.getByText("Заглушить"));
  expect([isOpen(), log.mock.calls]).toEqual([true, [["mute"]]]);
  // Unlike the scroll event, a wheel turned outside the menu is the reader's own doing.
  fireEvent.wheel(message);
  expect(isOpen()).toBe(false);

  fireEvent.contextMenu(message);
  await user.click(message);
  expect(isOpen()).toBe(false);
});

test("the tap that closes a menu presses nothing beneath, and the next one does", () => {
  const button = screen.getByText("Ещё");
  fireEvent.contextMenu(screen.getByText("Сообщение"));
  expect(isOpen()).toBe(true);
  // False means that the default action of coming down was prevented, so the focus can't move to
  // what lies beneath.
  expect(comeDown(button, { pointerType: "touch" }), "a field would call the keyboard").toBe(false);
  lift(button);
  expect(isOpen()).toBe(false);
  press(button, { pointerType: "touch" });
  expect(isOpen()).toBe(true);
});
