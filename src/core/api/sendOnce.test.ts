import { expect, test } from "vitest";
import { aClock, settled } from "../aClock.testing";
import { aRefusal, noAnswer } from "../session/aSession.testing";
import { NotDone, sendOnce } from "./sendOnce";
import { endSignInSignal } from "./signInSignal";

const cut = () => Promise.reject(noAnswer);

/** How the errand ends, and how often the service was looked at. */
async function errand(send: () => Promise<string>, looks: (boolean | Error)[]) {
  const { clock, passSettling } = aClock();
  let looked = 0;
  const isDone = async (): Promise<boolean> => {
    const found = looks[Math.min(looked, looks.length - 1)]!;
    looked += 1;
    if (found instanceof Error) throw found;
    return found;
  };
  let end: unknown = "still waiting";
  void sendOnce({ send, isDone }, clock).then(
    (reply) => (end = reply),
    (failure: unknown) => (end = failure),
  );
  await passSettling(120_000);
  await settled();
  return { end, looked };
}

test.each([
  ["an answer needs no look", async () => "bought", [false], "bought", 0],
  ["it had happened", cut, [noAnswer, true], null, 2],
  ["it happened while we looked", cut, [false, true], null, 2],
])("%s", async (_, send, looks, end, looked) => {
  expect(await errand(send, looks)).toEqual({ end, looked });
});

test("what was lost can be tried again; what nobody can look up stays unknown, and has an end", async () => {
  expect((await errand(cut, [false])).end).toBeInstanceOf(NotDone);
  expect(await errand(cut, [noAnswer])).toEqual({ end: noAnswer, looked: 10 });
  const refusal = aRefusal(409, "Уже есть.");
  expect(await errand(() => Promise.reject(refusal), [true])).toEqual({ end: refusal, looked: 0 });
});

test("the look for a new account outlives its own tries to sign in, and ends when somebody else does", async () => {
  const { clock, passSettling } = aClock();
  let tries = 0;
  const signIn = (): Promise<never> => {
    tries += 1;
    endSignInSignal();
    return cut();
  };
  sendOnce({ send: signIn, isDone: signIn }, clock).catch(() => {});
  await passSettling(4000);
  expect(tries).toBe(3);
  endSignInSignal();
  await passSettling(30_000);
  expect(tries).toBe(3);
});
