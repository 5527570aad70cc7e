import { z } from "zod";

export type MediaKind = "audio" | "video";

const MID = "urn:ietf:params:rtp-hdrext:sdes:mid";
const RID = "urn:ietf:params:rtp-hdrext:sdes:rtp-stream-id";
/** Without it browsers leave out the bitrate reports, by which they choose their quality. */
const SEND_TIME = "http://www.webrtc.org/experiments/rtp-hdrext/abs-send-time";

const OPUS = {
  kind: "audio",
  mimeType: "audio/opus",
  preferredPayloadType: 100,
  clockRate: 48_000,
  channels: 2,
  parameters: {},
  rtcpFeedback: [],
};
const VP8 = {
  kind: "video",
  mimeType: "video/VP8",
  preferredPayloadType: 101,
  clockRate: 90_000,
  parameters: {},
  rtcpFeedback: [
    { type: "nack", parameter: "" },
    { type: "nack", parameter: "pli" },
    { type: "ccm", parameter: "fir" },
    { type: "goog-remb", parameter: "" },
  ],
};

/** What clients may send, in the words of the SFU client. */
export const ROUTER_CAPABILITIES = {
  codecs: [OPUS, VP8],
  headerExtensions: [
    extension("audio", MID, 1),
    extension("video", MID, 1),
    extension("video", RID, 2),
    extension("video", SEND_TIME, 4),
  ],
};

function extension(kind: MediaKind, uri: string, preferredId: number) {
  return { kind, uri, preferredId, preferredEncrypt: false, direction: "recvonly" };
}

const text = z.string().max(300);
/** They get into the descriptions by which the others' browsers hear: a line break there would deafen them. */
const word = z.string().regex(/^[\w-]{0,100}$/);
const codec = z.object({
  mimeType: text,
  payloadType: z.int().min(0).max(127),
  clockRate: z.int().positive(),
  channels: z.int().positive().optional(),
  parameters: z.record(word, z.union([word, z.number(), z.boolean()]).nullable()).optional(),
});

/** How a client describes a track that it begins to send. */
export const rtpParameters = z.object({
  mid: text.optional(),
  codecs: z.array(codec).min(1).max(20),
  headerExtensions: z
    .array(z.object({ uri: text, id: z.int().min(1).max(255) }))
    .max(50)
    .default([]),
  encodings: z
    .array(z.object({ ssrc: z.int().min(0).max(0xffffffff).optional(), rid: text.optional() }))
    .min(1)
    .max(4),
});
export type RtpParameters = z.infer<typeof rtpParameters>;

/** What a client can play. */
export const rtpCapabilities = z.object({
  codecs: z.array(z.object({ mimeType: text })).max(100),
});
export type RtpCapabilities = z.infer<typeof rtpCapabilities>;

export function routerCodec(kind: MediaKind): typeof OPUS | typeof VP8 {
  return kind === "audio" ? OPUS : VP8;
}

/** The client's own version of the codec that the node carries for this kind. */
export function carriedCodec(
  kind: MediaKind,
  parameters: RtpParameters,
): RtpParameters["codecs"][number] | undefined {
  return parameters.codecs.find((one) => isSame(one.mimeType, routerCodec(kind).mimeType));
}

export function canPlay(kind: MediaKind, { codecs }: RtpCapabilities): boolean {
  return codecs.some((one) => isSame(one.mimeType, routerCodec(kind).mimeType));
}

export function extensionIds({ headerExtensions }: RtpParameters): { mid?: number; rid?: number } {
  const idOf = (uri: string) => headerExtensions.find((one) => one.uri === uri)?.id;
  return { mid: idOf(MID), rid: idOf(RID) };
}

function isSame(a: string, b: string): boolean {
  return a.toLowerCase() === b.toLowerCase();
}
