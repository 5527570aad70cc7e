/*
 * Tests the stored settings of game activity and the sending of game requests against a fake
 * service. The activity cases fill localStorage, start the store on a test clock and let time pass
 * before they look at what was written. The request cases change the service's answers while a
 * request is on its way, to play a list that fails or an answer that gets lost.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { aClock } from "../../core/aClock.testing";
import { fakeService, refused } from "../../core/api/fakeService.testing";
import { createReading } from "../../core/api/reading";
import { getMyGameRequests } from "../../core/api/gameRequests";
import type { GameRequest } from "../../core/records";
import { DEFAULT_GAME_ACTIVITY_BLOCKLIST } from "../../core/session/gameActivitySettings";
import { createGameActivity } from "./gameActivity";
import { createGameRequestForm } from "./gameRequestForm";

// Settings and drafts live in the storages, so they would pass from one test to the next.
beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
});

const stored = (...keys: string[]) => keys.map((key) => localStorage.getItem(`gameActivity${key}`));

// Each row gives what is stored before, then Enabled, Auto and RecognizedOnly after the start.
// Without BootstrapV2 a stored "off" is turned on again, unless an allowlist shows that the user
// has made choices; with it, both zeros stay.
test.each([
  ["nothing", {}, ["1", "1", "1"]],
  ["everything off", { Enabled: "false", Auto: "0" }, ["1", "1", "1"]],
  ["a look at it before", { Enabled: "0", Auto: "0", BootstrapV2: "1" }, ["0", "0", "1"]],
  ["a game of the user's", { Enabled: "0", Allowlist: "a.exe" }, ["0", "1", "1"]],
  ["other games than known", { Enabled: "true", RecognizedOnly: "0" }, ["1", "1", "0"]],
])("game activity begins with %s stored", (_what, before, after) => {
  for (const [key, value] of Object.entries(before)) {
    localStorage.setItem(`gameActivity${key}`, value);
  }
  const { clock, pass } = aClock();
  createGameActivity(clock).getState().start();
  pass(200);
  expect(stored("Enabled", "Auto", "RecognizedOnly")).toEqual(after);
  expect(stored("Blocklist", "BootstrapV2")).toEqual([DEFAULT_GAME_ACTIVITY_BLOCKLIST, "1"]);
});

test("quick changes are written once, and leave alone what others write", () => {
  const { clock, pass } = aClock();
  const activity = createGameActivity(clock);
  activity.getState().start();
  pass(200);
  const heard = vi.fn<() => void>();
  // Listens only now, so that the write after the start isn't counted.
  window.addEventListener("game-activity-update", heard);
  activity.getState().show(false);
  pass(100);
  // Two writes from outside while a change waits: the store leaves Recognized alone, but puts its
  // own "1" over the "0" in RecognizedOnly.
  localStorage.setItem("gameActivityRecognized", "a.exe|A");
  localStorage.setItem("gameActivityRecognizedOnly", "0");
  activity.getState().show(true);
  pass(200);
  window.removeEventListener("game-activity-update", heard);
  expect(heard).toHaveBeenCalledTimes(1);
  expect(stored("Enabled", "Recognized", "RecognizedOnly")).toEqual(["1", "a.exe|A", "1"]);
});

const ASKED = "GET /games/requests";
const ASK = "POST /games/requests";

function aGameRequestForm() {
  const requests = createReading<readonly GameRequest[]>({
    initial: [],
    read: getMyGameRequests,
    failure: "Не удалось загрузить заявки.",
  });
  // The same user id each time, so a second form finds the draft of the first, as after a reload.
  return { requests, form: createGameRequestForm(requests, 7) };
}

test("a request that was sent is never said to have failed, and takes only its own words along", async () => {
  const service = fakeService({ [ASKED]: [] });
  const { requests, form } = aGameRequestForm();
  form.setState({ name: " Сад ", note: "  ", steamUrl: "" });
  expect(aGameRequestForm().form.getState().name, "after a reload").toBe(" Сад ");
  // Runs while the request is on its way: the user types on, and the next reading of the list will
  // fail.
  service.answers[ASK] = async () => {
    form.setState({ name: " Сад и огород" });
    service.answers[ASKED] = refused(500, "Сервис занят.");
    return { id: 1 };
  };
  await Promise.all([form.getState().submit(), form.getState().submit()]);
  // Two presses make one POST. The first GET is the list before sending, the last one the reading
  // afterwards, whose failure belongs to the list and not to the form.
  expect(service.asked).toEqual([ASKED, ASK, ASKED]);
  expect(service.bodies[1]).toEqual({ name: "Сад" });
  expect(form.getState()).toMatchObject({ name: "и огород", error: null, busy: false });
  expect(requests.getState().error).toBe("Сервис занят.");
});

test("a request whose answer was lost is not asked for again", async () => {
  const service = fakeService({ [ASKED]: [{ id: 1, requestedName: "Сад" }] });
  const { form } = aGameRequestForm();
  form.setState({ name: "Сад" });
  service.answers[ASK] = () => {
    // The older request has the same name, so the name alone proves nothing: id 2, absent before,
    // shows that the request got through.
    service.answers[ASKED] = [
      { id: 2, requestedName: "Сад" },
      { id: 1, requestedName: "Сад" },
    ];
    return Promise.reject(new Error("cut"));
  };
  await form.getState().submit();
  expect(form.getState()).toMatchObject({ name: "", error: null });
});
