/*
 * Checks the history that useGoTo leaves behind, by pressing buttons and then stepping back.
 */
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { createMemoryRouter, RouterProvider } from "react-router";
import { afterEach, expect, test } from "vitest";
import { useGoTo } from "./useGoTo";

afterEach(cleanup);

function Ways() {
  const goTo = useGoTo();
  return ["/guilds/1", "/dm?view=add", "/dm?view=friends"].map((path) => (
    <button key={path} type="button" onClick={() => void goTo(path)}>
      {path}
    </button>
  ));
}

test("one step back leads out of a page, however often somebody was led to it", async () => {
  const router = createMemoryRouter([{ path: "*", element: <Ways /> }]);
  render(<RouterProvider router={router} />);
  // Of the five presses the last two lead to the page already open and replace its entry, which
  // leaves "/", the two views of "/dm" and "/guilds/1". The views differ in their query alone and
  // still count as two pages.
  for (const path of ["/dm?view=add", "/dm?view=friends", "/guilds/1", "/guilds/1", "/guilds/1"]) {
    await act(async () => fireEvent.click(screen.getByText(path)));
  }
  const back: string[] = [];
  for (let step = 1; step <= 3; step += 1) {
    await act(async () => router.navigate(-1));
    back.push(router.state.location.pathname + router.state.location.search);
  }
  expect(back).toEqual(["/dm?view=friends", "/dm?view=add", "/"]);
});
