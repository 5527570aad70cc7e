/*
 * Checks what becomes of a call when its dialog is slow to open and the user does something else
 * meanwhile. Two cards, each with its own useDirectDialog, stand on one page and write what they
 * achieve to a shared list. The service's answers are held back until the test releases them, so
 * the second action always falls into the wait.
 */
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { createMemoryRouter, RouterProvider } from "react-router";
import { afterEach, expect, test } from "vitest";
import { settled } from "../../core/aClock.testing";
import { fakeService } from "../../core/api/fakeService.testing";
import { useDirectDialog } from "./useDirectDialog";

afterEach(cleanup);

/** People who can be called and written to, as on a card, and what has come of it. */
function Card({ ids, done }: { ids: number[]; done: string[] }) {
  const { busy, openDialog } = useDirectDialog();
  const lead = async (way: string, id: number) => {
    const dialogId = await openDialog(id);
    // Null means that the press may lead nowhere, so nothing is noted.
    if (dialogId !== null) done.push(`${way} ${dialogId}`);
  };
  return (
    <dialog open aria-busy={busy}>
      <p>about {ids[0]}</p>
      {ids.flatMap((id) =>
        ["call", "write"].map((way) => (
          <button key={way + id} type="button" onClick={() => void lead(way, id)}>
            {way} {id}
          </button>
        )),
      )}
    </dialog>
  );
}

test.each<[string, string, string[]]>([
  ["he waits", "", ["call 70"]],
  ["he presses beside everything", "beside", ["call 70"]],
  ["he presses on the card", "about 7", ["call 70"]],
  ["the page leads itself on", "replaced by /dm/2", ["call 70"]],
  ["he goes elsewhere", "/dm/2", []],
  ["he chooses a channel", "channel", []],
  ["he calls somebody else", "call 8", ["call 80"]],
  ["he writes instead", "write 7", ["write 70"]],
  ["he writes to somebody on another card", "write 9", ["write 90"]],
])("a call whose dialog is slow to open: %s", async (_, next, expected) => {
  const answers: (() => void)[] = [];
  // Person 7 gets dialog 70. The request stays open until the stored function is called.
  const slowly = (id: number) => () =>
    new Promise((resolve) => answers.push(() => resolve({ id: id * 10 })));
  fakeService({
    "POST /dm/dialog/7": slowly(7),
    "POST /dm/dialog/8": slowly(8),
    "POST /dm/dialog/9": slowly(9),
  });
  const done: string[] = [];
  const page = (
    <>
      <Card ids={[7, 8]} done={done} />
      <Card ids={[9]} done={done} />
      <button type="button">channel</button>
      <p>beside</p>
    </>
  );
  // The path "*" keeps the same page mounted wherever the router goes, so a dropped call isn't
  // merely the result of an unmounted card.
  const router = createMemoryRouter([{ path: "*", element: page }]);
  render(<RouterProvider router={router} />);
  const press = (name: string) =>
    act(async () => {
      fireEvent.click(screen.getByText(name));
      await settled();
    });
  await press("call 7");
  const path = next.replace("replaced by ", "");
  // "/dm/2" is pushed as a new entry. "replaced by /dm/2" loses its prefix, so path differs from
  // next and the entry is replaced, which must not cancel the call.
  if (path.startsWith("/")) await act(() => router.navigate(path, { replace: path !== next }));
  else if (next) await press(next);
  const busy = () => document.querySelectorAll("[aria-busy='true']").length;
  // One card is busy while an answer is still wanted, and none once the user has gone elsewhere.
  // After "write 9" the first card has to be idle again, or two would count.
  expect(busy()).toBe(expected.length);

  // The later answer comes first.
  for (const answer of answers.reverse()) {
    // After "call 8" the answer 80 arrives before 70, and the late 70 must neither be noted nor
    // replace it.
    await act(async () => {
      answer();
      await settled();
    });
  }
  expect(done).toEqual(expected);
  expect(busy()).toBe(0);
});
