/*
 * Runs both game stores against a fake service and checks the bodies sent, the errors shown and
 * the texts left in the fields. The first test follows one request through a missing process, a
 * refusal, an approval and a rejection. The second loads, edits and adds games, with the list on
 * the service changing in between. Browser storage takes part, since drafts and the recognised
 * games are kept there.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { settled } from "../../core/aClock.testing";
import { fakeService, refused } from "../../core/api/fakeService.testing";
import type { FakeService } from "../../core/api/fakeService.testing";
import type { GameRequest } from "../../core/records";
import { createGameRequests } from "./gameRequestsStore";
import { createGames } from "./gamesStore";

/**
 * It has no approved process, so the first approval must stop early. Its moderator note must not
 * turn up in what is sent.
 */
const asked: GameRequest = {
  id: 3,
  requestedName: "Гавань",
  requestedSteamUrl: "https://store.example/1",
  moderatorNote: "Из прошлой жизни",
  user: { id: 4, username: "Глеб" },
  status: "pending",
  createdAt: "2026-03-05T12:00:00Z",
};

let service: FakeService;
beforeEach(() => {
  service = fakeService({ "GET /admin/game-requests?status=pending": [asked] });
});
// Drafts and the recognised games would otherwise leak into the next test.
afterEach(() => {
  localStorage.clear();
  sessionStorage.clear();
});
/**
 * Drops the requests that carried no body, which leaves the changes.
 */
const sent = () => service.bodies.filter(Boolean);

test("a game is approved as it stands in the fields, and only with its process", async () => {
  let approvals = 0;
  const requests = createGameRequests(() => (approvals += 1), 1).getState;
  await requests().approve(asked);
  expect(requests().error).toBe("Укажите имя процесса (например, game.exe).");
  // An empty name counts as typed, so it must win over the requested one.
  requests().type(3, { exe: "harbour.exe", name: "" });
  requests().setFilter("all");
  service.answers["POST /admin/game-requests/3/approve"] = refused(409, "Заявка уже рассмотрена.");
  await requests().approve(asked);
  expect(requests().error).toBe("Заявка уже рассмотрена.");

  // The typed texts outlive the refusal, so the second try sends the same body. That makes two
  // equal approvals sent, but one call of the callback.
  delete service.answers["POST /admin/game-requests/3/approve"];
  await requests().approve(asked);
  const approval = { exe: "harbour.exe", name: "", steamUrl: "https://store.example/1" };
  expect([sent(), approvals]).toEqual([[approval, approval], 1]);

  // The approval has cleared the earlier texts, so these two are all that is typed now.
  requests().type(3, { exe: "x.exe", note: " Нет " });
  await requests().reject(asked);
  expect(sent().at(-1)).toEqual({ note: "Нет" });
  expect(requests().typed.get(3), "the rest stays").toEqual({ exe: "x.exe" });
});

test("the list of games reaches the own client, and a cleared link is taken away", async () => {
  const game = {
    id: 1,
    name: "Гавань",
    exe: "harbour.exe",
    steamUrl: "https://a.ru",
    active: true,
  };
  const off = { ...game, id: 2, exe: "off.exe", active: false };
  // Of the three, one is switched off and one has a blank process, so a single entry reaches the
  // storage.
  service.answers["GET /admin/games"] = [game, off, { ...game, id: 3, exe: " " }];
  const store = createGames(1);
  const games = store.getState;
  await games().load();
  expect(localStorage.getItem("gameActivityRecognized")).toBe("harbour.exe|Гавань");

  games().edit(game);
  // A blank name is refused before anything is sent, and the editor stays open on game 1.
  games().typeEdited({ name: " " });
  await games().save();
  expect([games().error, games().edited?.id]).toEqual(["Укажите название и процесс игры.", 1]);
  games().typeEdited({ name: " Порт ", steamUrl: "" });
  // The process changes on the service after the editor was opened; the save must keep it, as the
  // moderator didn't touch that field.
  service.answers["GET /admin/games"] = [{ ...game, exe: "harbour64.exe" }];
  await games().save();
  store.setState({ name: "Порт", exe: "port.exe" });
  // A second store for the same user finds the draft of the first.
  expect(createGames(1).getState().exe, "after a reload").toBe("port.exe");
  await games().add();
  // Lets the reload that `add` starts without waiting for it finish.
  await settled();
  expect([sent(), games().edited, games().name]).toEqual([
    [
      // A colleague has found out the right process meanwhile.
      { name: "Порт", exe: "harbour64.exe", steamUrl: null },
      { name: "Порт", exe: "port.exe" },
    ],
    null,
    "",
  ]);
});
