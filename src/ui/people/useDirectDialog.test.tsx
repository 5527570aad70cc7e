import { act, cleanup, renderHook } from "@testing-library/react";
import { MemoryRouter, useNavigate } from "react-router";
import { afterEach, expect, test } from "vitest";
import { settled } from "../../core/aClock.testing";
import { fakeService } from "../../core/api/fakeService.testing";
import { useDirectDialog } from "./useDirectDialog";

afterEach(cleanup);

test.each([
  ["waits for it", "/", false, 9],
  ["has gone elsewhere", "/dm/2", false, null],
  ["was led on by the page", "replaced by /dm/2", false, 9],
  ["has pressed again after a look elsewhere", "/dm/2", true, 9],
])(
  "a dialog that was slow to open is given to who %s",
  async (_, nextPath, pressesAgain, dialogId) => {
    let answer = (_dialog: unknown): void => {};
    fakeService({ "POST /dm/dialog/7": () => new Promise((resolve) => (answer = resolve)) });
    const { result } = renderHook(() => ({ ...useDirectDialog(), navigate: useNavigate() }), {
      wrapper: MemoryRouter,
    });
    const opened = await act(async () => {
      const promise = result.current.openDialog(7);
      await settled();
      return { promise };
    });
    const replace = nextPath.startsWith("replaced by ");
    const path = nextPath.replace("replaced by ", "");
    if (path !== "/") await act(async () => result.current.navigate(path, { replace }));
    if (pressesAgain) await result.current.openDialog(7);
    await act(async () => {
      answer({ id: 9 });
      await settled();
    });
    expect(await opened.promise).toBe(dialogId);
    expect(result.current).toMatchObject({ busy: false, error: null });
  },
);

test("of two people pressed one after the other the last one's dialog opens, whoever's comes first", async () => {
  let answer = (_dialog: unknown): void => {};
  fakeService({
    "POST /dm/dialog/7": () => new Promise((resolve) => (answer = resolve)),
    "POST /dm/dialog/8": { id: 10 },
  });
  const { result } = renderHook(() => [useDirectDialog(), useDirectDialog()] as const, {
    wrapper: MemoryRouter,
  });
  await act(async () => {
    const [first, last] = result.current.map(({ openDialog }, place) => openDialog(7 + place));
    await settled();
    answer({ id: 9 });
    expect(await Promise.all([first, last])).toEqual([null, 10]);
  });
});
