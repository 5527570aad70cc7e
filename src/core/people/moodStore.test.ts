/*
 * Plays a user who chooses moods while saves are still on their way. `openWith` builds a store on
 * a signed-in session, a clock that the test moves, and a service that answers a save only when
 * told to. `sent` holds the moods in the order they went out, and `answer` the functions that end
 * those saves, under the same index. The tests thus decide whether an answer comes before or after
 * the next choice.
 */
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { aClock, settled } from "../aClock.testing";
import type { AuthUser, UserMood } from "../records";
import { aSignedInSession, aUser } from "../session/aSession.testing";
import { createMood } from "./moodStore";

type SignedIn = Awaited<ReturnType<typeof aSignedInSession>>;

const custom = (label: string, emoji = "🙂"): UserMood => ({ id: "custom", emoji, label });

let signedIn: SignedIn;
let world: ReturnType<typeof aClock>;
let mood: ReturnType<typeof createMood>;
let sent: UserMood[];
let answer: (() => void)[];
let end: () => void;

/** The service answers each save with the mood that it has stored, once the test lets it. */
async function openWith(fields: Partial<AuthUser>) {
  signedIn = await aSignedInSession(fields);
  sent = [];
  answer = [];
  signedIn.account.updateProfile.mockImplementation((changes) => {
    const { mood: stored } = changes as { mood: UserMood };
    sent.push(stored);
    return new Promise((resolve) => answer.push(() => resolve({ mood: stored })));
  });
  world = aClock();
  mood = createMood({ session: signedIn.session, clock: world.clock });
  // Must be called for the store to follow the session and the storage; `end` stops that.
  end = mood.getState().start();
}

beforeEach(() => localStorage.clear());

test("words are sent once, after a pause, and an answer never replaces newer ones", async () => {
  await openWith({ mood: custom("Дома", "🌙") });
  expect(mood.getState()).toMatchObject({ moodLabel: "Дома", moodEmoji: "🌙" });
  for (const label of ["Ид", "Иду ", "Иду д"]) {
    mood.getState().writeMoodLabel(label);
    // Each word comes 299 ms after the one before and starts the pause of 300 ms anew, so nothing
    // is sent until the last one has waited 299 + 1.
    world.pass(299);
  }
  world.pass(1);
  expect(sent).toEqual([custom("Иду д", "🌙")]);

  mood.getState().writeMoodLabel("Иду домой ");
  // The second save is due while the first is unanswered, so it has to wait its turn.
  world.pass(300);
  answer[0]!();
  await settled();
  expect(mood.getState().moodLabel).toBe("Иду домой ");
  expect(sent.at(-1), "sent after the first answer").toEqual(custom("Иду домой", "🌙"));
  answer[1]!();
  await settled();
  // The mood is sent without the blank at its end, and counts as the same one when it comes back.
  // Taking over the answer would delete the blank under the user's hands.
  expect(mood.getState().moodLabel, "the blank is being typed").toBe("Иду домой ");
  expect(localStorage.getItem("homeStatusMoodCustomLabel")).toBe("Иду домой ");
});

test("a preset takes the place of words that wait; closing sends them at once", async () => {
  await openWith({ mood: null });
  expect(mood.getState()).toMatchObject({ moodId: "win", moodLabel: "", moodEmoji: "🙂" });
  mood.getState().writeMoodLabel("Сплю");
  mood.getState().chooseMood("cry");
  // Well past the pause: `chooseMood` has dropped the waiting words, and they don't follow later.
  world.pass(1000);
  expect(sent.map(({ id }) => id)).toEqual(["cry"]);
  answer[0]!();
  await settled();

  // A preset changes only the id, so the words "Сплю" are still there for the user's own mood.
  mood.getState().chooseMoodEmoji("🎧");
  mood.getState().sendMood();
  // The first call has ended the wait, so this one has nothing to send.
  mood.getState().sendMood();
  expect(sent.slice(1)).toEqual([custom("Сплю", "🎧")]);
  answer[1]!();
  await settled();
  mood.getState().writeMoodLabel("Ушла");
  end();
  expect(sent.at(-1)).toEqual(custom("Ушла", "🎧"));
});

test("a failed save keeps the choice", async () => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  await openWith({});
  signedIn.account.updateProfile.mockRejectedValueOnce(new Error("offline"));
  mood.getState().chooseMood("shoot");
  await settled();
  expect(warn).toHaveBeenCalledWith("Mood update failed", expect.any(Error));
  // The user is a new object with the mood already known, so it is no news from the service and
  // the unsaved choice stays.
  signedIn.session.setState({ user: { ...aUser(), coinsBalance: 5 } });
  expect(mood.getState().moodId).toBe("shoot");
});

test("a browser that stores nothing keeps nobody from his choice", async () => {
  await openWith({});
  const full = vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
    throw new DOMException("full", "QuotaExceededError");
  });
  // The spy sits on the shared prototype and has to go even when an expectation fails.
  onTestFinished(() => full.mockRestore());
  mood.getState().chooseMood("cry");
  answer[0]!();
  await settled();
  // The storage still holds the choice of before, and an event about another key must not bring it
  // back.
  window.dispatchEvent(new StorageEvent("storage", { key: "uiTheme" }));
  expect([sent.map(({ id }) => id), mood.getState().moodId]).toEqual([["cry"], "cry"]);
});

test("the choice follows the service and another window, and nothing of it reaches the next user", async () => {
  await openWith({});
  signedIn.value().mergeUser({ mood: custom("Занята") });
  expect(mood.getState()).toMatchObject({ moodId: "custom", moodLabel: "Занята" });
  localStorage.setItem("homeStatusMood", "aggressive");
  // Browsers send this event only to other windows, so the test sends it by hand.
  window.dispatchEvent(new StorageEvent("storage", { key: "homeStatusMood" }));
  expect(mood.getState().moodId).toBe("aggressive");

  mood.getState().chooseMood("cry");
  mood.getState().writeMoodLabel("Только моё");
  signedIn.session.getState().endVisit();
  // Closing sends the waiting words while "cry" is unanswered. They must not go out after that
  // answer, when user 8 is signed in.
  end();
  signedIn.session.setState({ user: aUser({ id: 8 }) });
  answer[0]!();
  await settled();
  // "aggressive" is missing too: the window where it was chosen sends it.
  expect(sent.map(({ id }) => id)).toEqual(["cry"]);
});
