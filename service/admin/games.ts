/*
 * Keeps two tables: requests that users file and the games that clients are given. A request
 * starts as pending, and staff decide it once; approval marks the request and inserts a separate
 * game, while rejection touches the request alone. Staff can also add, edit and delete games
 * without a request. Both lists of requests go through the same helper, which turns stored rows
 * into records with a user summary.
 */
import { z } from "zod";
import type { GameRequest, Id, RecognizedGame } from "../../src/core/records";
import { summaryById } from "../accounts/users";
import type { Api, Call } from "../kernel/api";
import { aName, aText } from "../kernel/inputs";
import { found, refuse } from "../kernel/refusal";
import type { Service } from "../kernel/service";
import { isoNow } from "../kernel/time";
import { defineTable } from "../kernel/world";

/**
 * Rows hold the user's id, and the summary is looked up at each reading, so it is not frozen at
 * the time of asking.
 */
type GameRequestRow = Omit<GameRequest, "user"> & { userId: Id };

export const recognizedGames = defineTable<RecognizedGame>("games");
const gameRequests = defineTable<GameRequestRow>("gameRequests");

const name = aName(100, "Укажите название игры.");
const exe = aName(100, "Укажите имя файла игры.");
const note = aText(1000).nullish();
/**
 * The text rule comes first, then the URL check; null or a missing link passes without either.
 */
const steamUrl = aText(500)
  .pipe(z.url({ protocol: /^https?$/, error: "Укажите ссылку на страницу игры." }))
  .nullish();

/** Games that clients recognise while they are played: users ask for them, staff decide. */
export const games = {
  endpoints({ signedIn, staff }: Api): void {
    // Clients get active games, whereas the staff list below has no such filter.
    signedIn.get("/games", ({ service }) => recognizedGames(service).filter((game) => game.active));
    signedIn.get("/games/requests", ({ service, user }) =>
      requestList(service, (request) => request.userId === user.id),
    );
    signedIn.post("/games/requests", { name, note, steamUrl }, ({ service, user, body }) =>
      requestRecord(service, askForGame(service, user.id, body)),
    );

    staff.get("/admin/game-requests", ({ service, query }) => {
      // A missing or empty status means pending; "all" lets each row through, and another value is
      // compared with the row's status as it is.
      const status = query("status") || "pending";
      return requestList(service, (request) => status === "all" || request.status === status);
    });
    // The name is a plain text here, unlike the shared rule, because staff may leave it empty to
    // accept the requested one. The exe has no such fallback: the request never asked for it.
    const approval = { exe, name: aText(100), steamUrl, note };
    staff.post("/admin/game-requests/:id/approve", approval, (call) => {
      // Comes before any change, so a request that was already decided adds no second game.
      const request = pendingRequest(call);
      const { exe, note: moderatorNote } = call.body;
      const game = {
        name: call.body.name || request.requestedName,
        exe,
        steamUrl: call.body.steamUrl,
      };
      // The row is changed in place, and that is what makes the next pendingRequest call refuse
      // it.
      Object.assign(request, {
        status: "approved",
        approvedName: game.name,
        approvedExe: exe,
        approvedSteamUrl: game.steamUrl,
        moderatorNote,
      });
      // The game is a row of its own: editing or deleting it later leaves the approved values in
      // the request untouched.
      recognizedGames(call.service).insert({ ...game, active: true });
    });
    staff.post("/admin/game-requests/:id/reject", { note }, (call) => {
      Object.assign(pendingRequest(call), { status: "rejected", moderatorNote: call.body.note });
    });

    const game = { name, exe, steamUrl };
    staff.get("/admin/games", ({ service }) => recognizedGames(service).all());
    staff.post("/admin/games", game, ({ service, body }) => {
      recognizedGames(service).insert({ ...body, active: true });
    });
    // Body values overwrite those of the row, so a null link sent by staff replaces the old one.
    staff.patch("/admin/games/:id", game, ({ service, body, id }) => {
      Object.assign(found(recognizedGames(service).get(id("id"))), body);
    });
    staff.delete("/admin/games/:id", ({ service, id }) =>
      recognizedGames(service).delete(found(recognizedGames(service).get(id("id"))).id),
    );
  },
};

/**
 * Returns the stored row, not what clients get; the endpoint passes it through requestRecord
 * first.
 */
export function askForGame(
  service: Service,
  userId: Id,
  asked: { name: string; note?: string | null; steamUrl?: string | null },
): GameRequestRow {
  return gameRequests(service).insert({
    requestedName: asked.name,
    requestedSteamUrl: asked.steamUrl,
    note: asked.note,
    userId,
    status: "pending",
    createdAt: isoNow(service),
  });
}

/**
 * Both decisions go through this check, which makes them final: approving a request after its
 * rejection ends in a conflict.
 */
function pendingRequest({ service, id }: Call<unknown>): GameRequestRow {
  const request = found(gameRequests(service).get(id("id")));
  if (request.status !== "pending") throw refuse.conflict("Заявка уже рассмотрена.");
  return request;
}

/**
 * Rows come in the order of insertion, so reversing them puts the newest first. The reversal makes
 * a new array and leaves the filtered one alone.
 */
function requestList(service: Service, isMeant: (row: GameRequestRow) => boolean): GameRequest[] {
  return gameRequests(service)
    .filter(isMeant)
    .toReversed()
    .map((request) => requestRecord(service, request));
}

/**
 * Takes userId out of the row and puts the user's summary in its place.
 */
function requestRecord(service: Service, { userId, ...request }: GameRequestRow): GameRequest {
  return { ...request, user: summaryById(service, userId) };
}
