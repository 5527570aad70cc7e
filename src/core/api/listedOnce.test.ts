/*
 * Checks how `createOnce` and `removeOnce` settle a request that got no answer: the one looks for
 * the new thing in the list, the other asks for the removal again. Where a wait has to end, the
 * test lets pending work settle first and then moves its own clock on by 3000 ms.
 */
import { expect, test, vi } from "vitest";
import { aClock, settled } from "../aClock.testing";
import { aRefusal } from "../session/aSession.testing";
import { createOnce, removeOnce } from "./listedOnce";
import { NotDone } from "./sendOnce";
import { endSignInSignal } from "./signInSignal";

const lost = () => Promise.reject(new Error("Network Error"));

test.each([
  [
    "is taken from the list",
    [
      { id: 1, name: "Гости" },
      { id: 2, name: "Гости" },
    ],
    { id: 2 },
  ],
  [
    "was not made",
    [
      { id: 1, name: "Гости" },
      { id: 3, name: "Другие" },
    ],
    new NotDone(),
  ],
])("what was made without an answer %s", async (_, found, outcome) => {
  const { clock, pass } = aClock();
  // The failure is caught as a value, so that one comparison serves both outcomes and no rejection
  // goes unhandled while time passes.
  const made = createOnce(
    {
      create: lost,
      list: () => Promise.resolve(found),
      known: [{ id: 1 }],
      // In the first case id 1 is known, which leaves id 2. In the second, id 3 is new but has
      // another name, so nothing fits.
      isMeant: ({ name }) => name === "Гости",
    },
    clock,
  ).catch((failure: unknown) => failure);
  await settled();
  pass(3000);
  expect(await made).toMatchObject(outcome);
});

test("a removal without an answer is asked for again, until the thing is not found", async () => {
  const { clock, pass } = aClock();
  // Each request takes the next answer: two lost ones, then a 404, which after a loss counts as
  // done.
  const answers = [lost, lost, () => Promise.reject(aRefusal(404))];
  const removal = removeOnce(() => answers.shift()!(), clock);
  await settled();
  pass(3000);
  await expect(removal).resolves.toBeUndefined();
  // A 404 to the very first request is passed on as a failure, since no earlier removal can
  // explain it.
  await expect(removeOnce(() => Promise.reject(aRefusal(404)))).rejects.toMatchObject({
    response: { status: 404 },
  });
});

test("a removal is never asked for in the name of whoever signs in next", async () => {
  const remove = vi.fn<typeof lost>(lost);
  const removal = removeOnce(remove);
  endSignInSignal();
  // The end of the sign-in stops the asking, and the caller gets the failure of the first request.
  await expect(removal).rejects.toThrow("Network Error");
  expect(remove).toHaveBeenCalledOnce();
});
