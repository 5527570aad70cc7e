/*
 * Drives one `SwitchRow` by mouse and keyboard, first idle and then busy, and counts what it
 * reports. The steps build on each other, since the keys go to whatever the click before them has
 * focused.
 */
import { cleanup, render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { afterEach, expect, it, vi } from "vitest";
import { SwitchRow } from "./Switch";

afterEach(cleanup);

it("is switched by its words and by the keyboard, but not while a change is on its way", async () => {
  const user = userEvent.setup();
  const onSwitch = vi.fn<(isOn: boolean) => void>();
  const row = (busy: boolean) => (
    <SwitchRow label="Показывать тег" note="Перед именем" isOn busy={busy} onSwitch={onSwitch} />
  );
  const { rerender } = render(row(false));
  const control = screen.getByRole("switch", { name: "Показывать тег", checked: true });

  await user.click(screen.getByText("Показывать тег"));
  await user.keyboard(" ");
  await user.keyboard("{Enter}");
  // Each press reports false, because `isOn` stays true here: the switch reports the opposite of
  // its prop and keeps no state.
  expect(onSwitch.mock.calls).toEqual([[false], [false], [false]]);

  rerender(row(true));
  await user.keyboard(" ");
  await user.click(control);
  // Still the three calls from before: Space and a click add none while busy.
  expect(onSwitch).toHaveBeenCalledTimes(3);
  expect(document.activeElement, "the keyboard stays on it").toBe(control);
});
