/*
 * Ticks people in a real PeoplePicker and reads the chosen ids, in their order, from an output
 * element beside it. Group holds the choice as an owner would, and show supplies the session
 * around it.
 */
import { cleanup, render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { useState } from "react";
import type { ReactNode } from "react";
import { afterEach, expect, test, vi } from "vitest";
import type { Id, UserSummary } from "../../core/records";
import { AuthContext } from "../../core/session/AuthProvider";
import { aSession } from "../../core/session/aSession.testing";
import { PeoplePicker } from "./PeoplePicker";
import { UserProfileContext } from "./userProfileContext";

afterEach(cleanup);

/**
 * The index is the id: Аня is 0, Борис 1 and Вера 2.
 */
const people = ["Аня", "Борис", "Вера"].map((username, id) => ({ id, username })) as UserSummary[];

function Group({ limit }: { limit: number }) {
  const [chosen, setChosen] = useState<readonly Id[]>([]);
  return (
    <>
      <PeoplePicker people={people} empty="" chosen={chosen} limit={limit} onChange={setChosen} />
      <output>{chosen.join()}</output>
    </>
  );
}

const show = (picker: ReactNode) =>
  render(<AuthContext value={aSession().session}>{picker}</AuthContext>);
const press = (name: string) => userEvent.click(screen.getByRole("checkbox", { name }));

test("people are ticked in their order up to the limit, and make room again", async () => {
  show(<Group limit={2} />);
  await press("Вера");
  await press("Аня");
  // Two are ticked already, so this box is disabled and the press changes nothing.
  await press("Борис");
  expect(screen.getByRole("status").textContent).toBe("2,0");
  // Unticking 2 leaves "0" and frees a place; Борис then joins at the end, which gives "0,1".
  await press("Вера");
  await press("Борис");
  expect(screen.getByRole("status").textContent).toBe("0,1");
});

test("nobody can be ticked for a full group", async () => {
  // With a limit of 0 even an empty choice is full.
  show(<Group limit={0} />);
  await press("Аня");
  expect(screen.getByRole("status").textContent).toBe("");
});

test("a press anywhere in the row ticks, and one on the name opens the profile", async () => {
  const openProfile = vi.fn<() => void>();
  show(
    <UserProfileContext value={{ openProfile, canOpenProfile: true }}>
      <Group limit={2} />
    </UserProfileContext>,
  );
  await userEvent.click(screen.getByRole("button", { name: "Борис" }));
  expect([openProfile.mock.calls.length, screen.getByRole("status").textContent]).toEqual([1, ""]);
  // The letter stands in for the picture and is no control, so the label passes the press to its
  // box: id 1 is ticked, and the profile isn't opened a second time.
  await userEvent.click(screen.getByText("Б"));
  expect([openProfile.mock.calls.length, screen.getByRole("status").textContent]).toEqual([1, "1"]);
});
