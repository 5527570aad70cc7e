/*
 * Checks through the rendered DOM how `PictureField` takes files and where the focus is after a
 * picked file is let go. The first test feeds one file through the hidden input and through a
 * drop, then switches the field off; the second compares the focus for two starting points.
 */
import { cleanup, fireEvent, render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { afterEach, expect, it, vi } from "vitest";
import { PictureField } from "./PictureField";

afterEach(cleanup);

const PICTURE = new File(["."], "лес.png", { type: "image/png" });

it("takes a chosen or dropped file, the same one again too, and nothing while it is off", async () => {
  const onFile = vi.fn<(file: File) => void>();
  const field = (disabled: boolean) => (
    <PictureField shape="wide" value="" alt="Шапка" disabled={disabled} onFile={onFile} />
  );
  const { container, rerender } = render(field(false));
  const chooser = container.querySelector("input")!;
  const area = screen.getByRole("button", { name: "Шапка" });
  const drop = () => fireEvent.drop(area, { dataTransfer: { files: [PICTURE] } });

  await userEvent.upload(chooser, PICTURE);
  await userEvent.upload(chooser, PICTURE);
  drop();
  // The same file object three times: twice chosen, once dropped. Choosing it again must report it
  // again.
  expect(onFile.mock.calls).toEqual([[PICTURE], [PICTURE], [PICTURE]]);

  rerender(field(true));
  // `fireEvent` returns false when a handler has called `preventDefault`, so the drop is swallowed
  // even though `onFile` isn't called.
  expect(drop(), "the browser must not open the file instead").toBe(false);
  expect(onFile).toHaveBeenCalledTimes(3);
});

it("keeps the keyboard when the picture is taken back, but takes it from nobody who writes", () => {
  render(
    <>
      <input />
      <PictureField shape="round" value="" alt="Аватар" onFile={() => {}} onTakeBack={() => {}} />
    </>,
  );
  const [writing, taking] = [screen.getByRole("textbox"), screen.getByText("Отменить выбор")];
  // `fireEvent.click` moves no focus by itself, unlike a click by `userEvent`. Whatever differs
  // from `from` afterwards was done by the component.
  const focusAfter = (from: HTMLElement): Element | null => {
    from.focus();
    fireEvent.click(taking);
    return document.activeElement;
  };
  expect(focusAfter(writing)).toBe(writing);
  expect(focusAfter(taking)).toBe(screen.getByRole("button", { name: "Аватар" }));
});
