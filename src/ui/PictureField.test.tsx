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
  expect(onFile.mock.calls).toEqual([[PICTURE], [PICTURE], [PICTURE]]);

  rerender(field(true));
  expect(drop(), "the browser must not open the file instead").toBe(false);
  expect(onFile).toHaveBeenCalledTimes(3);
});
