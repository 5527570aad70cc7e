/*
 * Renders small pages with windows and a popup over them, and checks what closes on a key or a
 * press and where the focus goes then. Some tests drive them with userEvent, for the keyboard and
 * the focus; others with the hand's helpers, where it matters whether a press was aimed and where
 * it began and ended. The pages keep their open state themselves, so a window is gone once its
 * callback has set that state.
 */
import { cleanup, render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { StrictMode, useState } from "react";
import { afterEach, beforeAll, expect, it } from "vitest";
import { aimAt, comeDown, lift, press, useHand } from "./aHand.testing";
import { Modal } from "./Modal";
import { takeFocus, usePopup } from "./usePopup";

beforeAll(useHand);
afterEach(cleanup);

function Page() {
  const [isNaming, setNaming] = useState(false);
  return (
    <>
      <button onClick={() => setNaming(true)}>Назвать</button>
      {isNaming && (
        <Modal title="Имя" onClose={() => setNaming(false)}>
          <input ref={takeFocus} />
          <Emoji />
        </Modal>
      )}
    </>
  );
}

function Emoji() {
  const { isOpen, areaRef, opener } = usePopup();
  return (
    <div ref={areaRef}>
      <button {...opener}>Эмодзи</button>
      {isOpen && <ul aria-label="Все эмодзи" />}
    </div>
  );
}

// Three ways close the list while the window stays: Escape, a press outside its area, and
// Shift+Tab out of it. Only then does Escape reach the window. StrictMode runs effects twice on
// mounting, so a layer must also bear being taken away and put back.
it("what lies on top closes first, and the focus goes back to where it came from", async () => {
  const user = userEvent.setup();
  render(<Page />, { wrapper: StrictMode });
  await user.click(screen.getByText("Назвать"));
  expect(document.activeElement).toBe(screen.getByRole("textbox"));

  await user.click(screen.getByText("Эмодзи"));
  await user.keyboard("{Escape}");
  expect(screen.queryByRole("list")).toBeNull();
  await user.click(screen.getByText("Эмодзи"));
  await user.click(screen.getByRole("textbox"));
  expect(screen.queryByRole("list")).toBeNull();

  await user.click(screen.getByText("Эмодзи"));
  await user.tab({ shift: true });
  expect(screen.queryByRole("list"), "the keyboard has gone on").toBeNull();

  await user.keyboard("{Escape}");
  expect(screen.queryByRole("dialog")).toBeNull();
  expect(document.activeElement).toBe(screen.getByText("Назвать"));
});

/**
 * The list's tabIndex of -1 lets a script focus it, and lets the search for `[tabindex]` around an
 * opener find it.
 */
function Names() {
  const [names, setNames] = useState(["Ира", "Борис"]);
  const [asked, ask] = useState<string | null>(null);
  return (
    <ul tabIndex={-1}>
      {names.map((name) => (
        <li key={name}>
          <button onClick={() => ask(name)}>{name}</button>
        </li>
      ))}
      {asked && (
        <Modal title="Убрать?" onClose={() => ask(null)}>
          <button
            onClick={() => {
              // Both states change in one render, so the name's button and the question go
              // together, and the button can't take the focus back.
              setNames(names.filter((name) => name !== asked));
              ask(null);
            }}
          >
            Да
          </button>
        </Modal>
      )}
    </ul>
  );
}

it("the second press of the one that opened a question neither answers nor closes it", () => {
  render(<Names />);
  press(screen.getByText("Борис"));
  const answer = screen.getByText("Да");
  press(answer);
  press(screen.getByRole("presentation"));
  // `expect.anything()` matches all but null and undefined: the name must still be there.
  expect([answer.isConnected, screen.queryByText("Борис")]).toEqual([true, expect.anything()]);
  aimAt(answer);
  press(answer);
  expect([answer.isConnected, screen.queryByText("Борис")]).toEqual([false, null]);
});

it("who marks a text and lets go beside the window keeps it open; a press there closes it", () => {
  render(<Page />);
  const opener = screen.getByText("Назвать");
  aimAt(opener);
  press(opener);
  const beside = screen.getByRole("presentation");
  const text = screen.getByRole("textbox");
  aimAt(text);
  // Marking text: the press begins in the field and ends beside the window. Only a press that also
  // begins there closes it.
  comeDown(text);
  lift(beside);
  expect(beside.isConnected).toBe(true);
  aimAt(beside);
  press(beside);
  expect(beside.isConnected).toBe(false);
});

it("where the opener has gone, the focus goes to what surrounded it", async () => {
  const user = userEvent.setup();
  render(<Names />);
  await user.click(screen.getByText("Борис"));
  await user.click(screen.getByText("Да"));
  // The ways back from "Борис" are its button, then the list. The button is no longer connected,
  // so the list is next.
  expect(document.activeElement).toBe(screen.getByRole("list"));
});

function Steps() {
  const [step, setStep] = useState(0);
  // Goes 0, 1, 2 and back to 0, so closing the first window leads to the second, and closing the
  // second leaves none. The changing `key` makes React mount a new window instead of updating the
  // old one.
  const next = (): void => setStep((step + 1) % 3);
  return (
    <>
      <button onClick={next}>Создать</button>
      {step > 0 && (
        <Modal key={step} title="Сервер" onClose={next}>
          <button ref={takeFocus} onClick={next}>
            Дальше
          </button>
        </Modal>
      )}
    </>
  );
}

it("from a window that has taken another one's place, the focus goes to what opened the first", async () => {
  const user = userEvent.setup();
  render(<Steps />);
  await user.click(screen.getByText("Создать"));
  await user.keyboard("{Enter}");
  await user.keyboard("{Escape}");
  expect(screen.queryByRole("dialog")).toBeNull();
  // The second window was opened from a button that went with the first. It has taken over the
  // first one's ways back, which lead here.
  expect(document.activeElement).toBe(screen.getByText("Создать"));
});
