import type { Id } from "../../core/records";
import { normalizeVoiceSessionId } from "./voiceSessionId";
import type { MediaRoom, TalkingRoom } from "./voiceRoom";
import type { VoiceProducerInfo } from "./remoteMedia";
import { logVoiceDiag, stopwatch } from "./roomLog";
import { normalizeUserIds } from "./roomMembers";
import { NO_CONNECT_RIGHT, readRights } from "../../guild-voice/room/roomRights";
import { request } from "./voiceRequest";
import type { VoiceRouting } from "./voiceRouting";

interface VoiceJoinResponse {
  redirect?: { wsUrl?: string | null } | null;
  error?: string | null;
  voiceSessionId?: string | null;
  userIds?: unknown;
  producers?: VoiceProducerInfo[] | null;
  routerRtpCapabilities?: unknown;
  voicePermissions?: unknown;
  muted?: boolean | null;
  deafened?: boolean | null;
}

type JoinReply = VoiceJoinResponse | null | undefined;

/** The service sends a join on to the voice server that runs the channel, and that one perhaps again. */
const MAX_REDIRECTS = 2;

/** Joins the channel and takes in who is there and what is allowed. Null when the session has moved on. */
export async function enterChannel(
  room: MediaRoom,
  routing: VoiceRouting,
  channelId: Id,
): Promise<VoiceJoinResponse | null> {
  const { state, session } = room;
  const isCurrent = room.holdSession();
  const elapsed = stopwatch();
  logVoiceDiag("join:start", { channelId });
  const reply = await joinVoiceWithRouting(room, routing, channelId);
  if (!isCurrent()) return null;
  if (reply?.redirect?.wsUrl) throw new Error("Voice node redirect loop");
  if (!reply) {
    logVoiceDiag("join:error", { channelId, error: "no-response" });
    throw new Error("Не удалось войти в канал");
  }
  const producers = Array.isArray(reply.producers) ? reply.producers : [];
  const users = normalizeUserIds(reply.userIds);
  const counts = { users: users.length, producers: producers.length };
  logVoiceDiag("join:response", { channelId, ms: elapsed(), ...counts });
  session.voiceSessionId = normalizeVoiceSessionId(reply.voiceSessionId);
  session.lastMigrationSeq = 0;
  state.setState(readRights(reply));
  if (!state.getState().voicePermissions.connect) throw new Error(NO_CONNECT_RIGHT);
  // At once, since from now on the service tells only what changes.
  state.setState({ users });
  producers.forEach(room.remoteMedia.addProducer);
  return reply;
}

/**
 * Asks for the channel until a voice server takes the member in, or gives up silently as soon as the
 * session has moved on: the caller asks for that, too.
 */
async function joinVoiceWithRouting(
  room: TalkingRoom,
  routing: VoiceRouting,
  channelId: Id,
): Promise<JoinReply> {
  const isCurrent = room.holdSession();

  async function askToJoin(preferredNodeIds: readonly string[]): Promise<JoinReply> {
    await routing.othersHaveLeft();
    if (!isCurrent()) return null;
    const route = routing.active();
    const ask = { channelId, isAnswered: false };
    route.lastJoin = ask;
    try {
      const payload = { channelId, preferredNodeIds };
      const reply = (await request(
        route.socket,
        room.dependencies.clock,
        "voice.join",
        payload,
      )) as JoinReply;
      // Taken in too late: nobody may stay in a room that he has turned away from. But a newer join of
      // the channel on this socket has taken the place over, and would lose it.
      const isTakenOver = route.lastJoin !== ask && route.lastJoin.channelId === channelId;
      if (!isCurrent() && !reply?.redirect && !isTakenOver && route.socket.connected) {
        route.socket.emit("voice.leave", { channelId });
      }
      return reply;
    } finally {
      ask.isAnswered = true;
    }
  }

  const preferredNodeIds = await room.signalling.resolveVoicePreferredNodeIds();
  if (!isCurrent() || !(await routing.ensureActiveVoiceSocket())) return null;
  let reply = await askToJoin(preferredNodeIds);
  for (let redirects = 0; redirects < MAX_REDIRECTS; redirects += 1) {
    const wsUrl = reply?.redirect?.wsUrl;
    if (!wsUrl || !isCurrent() || !(await routing.connectVoiceSocketByWsUrl(wsUrl))) break;
    reply = await askToJoin(preferredNodeIds);
  }
  return reply;
}
