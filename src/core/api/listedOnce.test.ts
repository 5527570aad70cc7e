import { expect, test } from "vitest";
import { aClock, settled } from "../aClock.testing";
import { createOnce, removeOnce } from "./listedOnce";
import { NotDone } from "./sendOnce";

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
  const made = createOnce(
    {
      create: lost,
      list: () => Promise.resolve(found),
      known: [{ id: 1 }],
      isMeant: ({ name }) => name === "Гости",
    },
    clock,
  ).catch((failure: unknown) => failure);
  await settled();
  pass(3000);
  expect(await made).toMatchObject(outcome);
});

test("what is gone from its list was removed", async () => {
  const list = () => Promise.resolve([{ id: 2 }]);
  const removal = removeOnce({ remove: lost, list, isMeant: ({ id }) => id === 1 });
  await expect(removal).resolves.toBeUndefined();
});
