/*
 * Connects voice to the service's HTTP endpoints, socket events, pages and shutdown. `events`
 * builds the nodes, guild rooms, calls and invitations, and keeps the first three under the
 * service with `setVoice`. The rest reads them back through `voiceOf`, so `events` has to run
 * first.
 */
import type { Hono } from "hono";
import type { Api } from "../kernel/api";
import type { Gateway } from "../kernel/gateway";
import type { Service } from "../kernel/service";
import { declareCallEvents } from "./callEvents";
import { Calls } from "./calls";
import { voiceControls } from "./controls";
import { declareGuildEvents } from "./guildEvents";
import { GuildRooms } from "./guildRooms";
import { Invitations } from "./invitations";
import { PING_HEADERS, VoiceNodes } from "./nodes";
import { declareRequests } from "./signalling";
import { setVoice, voiceOf } from "./voice";

/** Guild voice rooms and calls, and the nodes that carry them. */
export const voiceSection = {
  endpoints({ open, signedIn }: Api): void {
    signedIn.get("/voice/nodes", async ({ service, session }) => {
      const { nodes } = voiceOf(service);
      await nodes.open();
      // A node that is not running is left out, so the list can be empty.
      const up = nodes.all.filter((node) => node.running);
      return {
        nodes: up.map((node) => {
          const wsUrl = nodes.addressFor(node, session);
          return { nodeId: node.id, region: node.region, wsUrl };
        }),
      };
    });
    open.get("/voice/ping", ({ context }) => context.body(null, 204, PING_HEADERS));
  },
  events(gateway: Gateway, service: Service): void {
    // Used for the main gateway below and handed to VoiceNodes for others. It refers to constants
    // that are declared after it, so it must not be called before all four are assigned.
    const declare = (at: Gateway): void => {
      declareRequests(at, nodes, guildRooms);
      declareRequests(at, nodes, calls);
      declareGuildEvents(at, guildRooms);
      declareCallEvents(at, calls);
      invitations.declare(at);
      at.onConnected((connection) => {
        connection.socket.on("disconnect", () => {
          for (const rooms of [guildRooms, calls]) {
            // Matched by connection, not by user: a session that he has meanwhile opened over
            // another connection stays.
            rooms.lose((session) => session.connection === connection);
          }
        });
      });
    };
    const nodes = new VoiceNodes(service, gateway, declare);
    const guildRooms = new GuildRooms(service, nodes);
    const calls = new Calls(service, nodes);
    const invitations = new Invitations(service, guildRooms);
    setVoice(service, { nodes, guildRooms, calls });
    declare(gateway);
    gateway.onConnected((connection) => nodes.greet(connection));
  },
  pages: (site: Hono, service: Service): void => voiceControls(site, service, voiceOf(service)),
  close: (service: Service): Promise<void> => voiceOf(service).nodes.close(),
};
