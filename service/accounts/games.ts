/*
 * Answers signed-in users who look through the games in use, list their own requests for a game,
 * or ask for a new one. A request is stored as a row that holds the id of its user, and
 * gameRequestRecord turns it into the record a client gets. The new request and the list both go
 * through it, so they have the same shape.
 */
import { z } from "zod";
import type { GameRequest, Id, RecognizedGame } from "../../src/core/records";
import type { Api } from "../kernel/api";
import type { Service } from "../kernel/service";
import { isoNow } from "../kernel/time";
import { defineTable } from "../kernel/world";
import { summaryById } from "./users";

type GameRequestRow = Omit<GameRequest, "user"> & { userId: Id };

export const recognizedGames = defineTable<RecognizedGame>("games");
export const gameRequests = defineTable<GameRequestRow>("gameRequests");

/**
 * Trimmed before it is measured: "   " becomes an empty text and is refused.
 */
export const gameName = z.string().trim().min(1, "Укажите название игры.").max(100);
export const storeLink = z
  .string()
  .trim()
  .pipe(z.url({ protocol: /^https?$/, error: "Укажите ссылку на страницу игры." }).max(500));

export const games = {
  endpoints({ signedIn }: Api): void {
    signedIn.get("/games", ({ service }) =>
      recognizedGames(service.world).filter((game) => game.active),
    );
    signedIn.get("/games/requests", ({ service, user }) =>
      gameRequests(service.world)
        .filter((request) => request.userId === user.id)
        .reverse()
        .map((request) => gameRequestRecord(service, request)),
    );
    const wish = {
      name: gameName,
      note: z.string().trim().max(1000).nullish(),
      steamUrl: storeLink.nullish(),
    };
    signedIn.post("/games/requests", wish, ({ service, user, body }) => {
      // A request begins as "pending", and nothing is put into recognizedGames here.
      const request = gameRequests(service.world).insert({
        requestedName: body.name,
        requestedSteamUrl: body.steamUrl,
        note: body.note,
        userId: user.id,
        status: "pending",
        createdAt: isoNow(service),
      });
      return gameRequestRecord(service, request);
    });
  },
};

export function gameRequestRecord(
  { world }: Service,
  { userId, ...request }: GameRequestRow,
): GameRequest {
  // The summary is looked up for each answer, and userId is taken out of what the client gets.
  return { ...request, user: summaryById(world, userId) };
}
