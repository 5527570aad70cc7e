import type { Client, Connection } from "../aService.testing";
import type { MediaTag, MemberState, Standing } from "./standing";

/** Somebody in a voice room or a call as the service sees him: his requests, without the media behind them. */
export interface Guest {
  connection: Connection;
  joined: Joined;
  /** Sends a request about this room. */
  ask<T = unknown>(event: string, payload?: object): Promise<T & { error?: string }>;
  /** Begins to send a track; gives its id. */
  send(tag: MediaTag): Promise<string>;
}

export interface Joined extends Partial<Standing> {
  error?: string;
  redirect?: { wsUrl: string };
  voiceSessionId: string;
  producers: { producerId: string; userId: number }[];
  userIds: number[];
  callId?: string;
  states?: MemberState[];
}

type Scope = { channelId: number } | { dialogId: number };

const CODECS = {
  audio: { mimeType: "audio/opus", payloadType: 111, clockRate: 48_000, channels: 2 },
  video: { mimeType: "video/VP8", payloadType: 96, clockRate: 90_000 },
};
export const CAPABILITIES = { codecs: Object.values(CODECS) };

/** Joins over a connection of its own, unless there is one already. */
export async function aGuest(
  client: Client,
  scope: Scope,
  given: {
    connection?: Connection;
    preferredNodeIds?: string[];
    callId?: string;
    voiceSessionId?: string;
  } = {},
): Promise<Guest> {
  const { connection = await client.connect(), ...request } = given;
  const prefix = "channelId" in scope ? "voice" : "dm.voice";
  const ask = <T>(event: string, payload: object = {}) =>
    connection.ask<T & { error?: string }>(`${prefix}.${event}`, { ...scope, ...payload });
  return {
    connection,
    ask,
    joined: await ask<Joined>("join", { preferredNodeIds: [], ...request }),
    async send(tag) {
      const kind = tag.endsWith("audio") ? "audio" : "video";
      const { id: transportId } = await ask<{ id: string }>("createTransport", {
        direction: "send",
      });
      const rtpParameters = { mid: "0", codecs: [CODECS[kind]], encodings: [{ ssrc: 1 }] };
      const track = { transportId, kind, rtpParameters, appData: { mediaTag: tag } };
      const { id, error } = await ask<{ id: string }>("produce", track);
      if (error) throw new Error(error);
      return id;
    },
  };
}
