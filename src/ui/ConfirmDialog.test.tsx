/*
 * Plays one deletion through the dialog, from opening it to a refusal, a second try and Escape.
 * Guild is a small owner that keeps the dialog open and feeds it the state of attempt, so dialog
 * and attempt are tested together. The steps build on each other and can't be reordered.
 */
import { cleanup, render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { useState } from "react";
import { afterEach, expect, it, vi } from "vitest";
import { attempt } from "../core/api/attempt";
import type { AttemptState } from "../core/api/attempt";
import { ConfirmDialog } from "./ConfirmDialog";

afterEach(cleanup);

const REFUSAL = "Не удалось удалить сервер.";

function Guild({ remove }: { remove: (name: string) => Promise<void> }) {
  const [isAsking, setAsking] = useState(false);
  const [deletion, setDeletion] = useState<AttemptState>({ busy: false, error: null });
  return (
    <>
      <button onClick={() => setAsking(true)}>Удалить сервер</button>
      {isAsking && (
        <ConfirmDialog
          {...deletion}
          title="Удаление"
          action="Удалить"
          busyAction="Удаляем..."
          field={{ placeholder: "Название сервера", expected: "Лагерь" }}
          onConfirm={(name) => attempt(() => remove(name), { show: setDeletion, failure: REFUSAL })}
          onClose={() => setAsking(false)}
        >
          Это действие необратимо.
        </ConfirmDialog>
      )}
    </>
  );
}

it("asks for the exact name, sends once, shows the refusal and gives the focus back", async () => {
  const user = userEvent.setup();
  // Each call of remove puts its own rejection here, so refuse always ends the latest try.
  let refuse = (): void => {};
  const remove = vi.fn<(name: string) => Promise<void>>(
    () => new Promise((_, reject) => (refuse = () => reject(new Error()))),
  );
  render(<Guild remove={remove} />);
  await user.click(screen.getByText("Удалить сервер"));

  const field = screen.getByRole("textbox");
  expect(document.activeElement).toBe(field);
  // Only the first letter's case differs from the expected name, and that is enough to hold the
  // answer back.
  await user.type(field, "лагерь{Enter}");
  expect(remove, "another case is another name").not.toHaveBeenCalled();

  await user.clear(field);
  // The blank after the name is trimmed before comparing. The first Enter sends, and the second
  // meets a dialog that is already busy.
  await user.type(field, "Лагерь {Enter}{Enter}");
  // Finding the button by its busy words also shows that the sending has begun.
  await user.dblClick(screen.getByRole("button", { name: "Удаляем..." }));
  expect(remove).toHaveBeenCalledOnce();
  // The button is only marked as disabled and still takes the click; it is the dialog's close that
  // ignores it while busy.
  await user.click(screen.getByRole("button", { name: "Отмена" }));
  await user.keyboard("{Escape}");
  expect(screen.queryByRole("dialog"), "there is no way back while it runs").not.toBeNull();

  refuse();
  expect((await screen.findByRole("alert")).textContent).toBe(REFUSAL);
  // The typed name is still in the field, so the button works again without typing.
  await user.click(screen.getByRole("button", { name: "Удалить" }));
  expect(remove, "and may be tried again").toHaveBeenCalledTimes(2);
  refuse();
  await screen.findByRole("alert");

  await user.keyboard("{Escape}");
  expect(screen.queryByRole("dialog")).toBeNull();
  expect(document.activeElement).toBe(screen.getByText("Удалить сервер"));
});
