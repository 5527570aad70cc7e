import { normalizeVoiceUserIds } from "../../../core/recordFields";
import type { Id } from "../../../core/records";
import type { VoiceProducerInfo } from "../people/remoteMedia";
import { logVoiceDiag, stopwatch } from "../roomLog";
import { statesByUser } from "../people/roomMembers";
import { Refusal, request, tell } from "./voiceRequest";
import type { MediaRoom } from "../mediaRoom";
import type { TalkingRoom } from "../talkingRoom";
import type { VoiceRouting } from "../line/voiceRouting";
import { normalizeVoiceSessionId } from "./voiceSessionId";

interface VoiceJoinResponse extends Readonly<Record<string, unknown>> {
  readonly redirect?: { readonly wsUrl?: string | null } | null;
  readonly voiceSessionId?: string | null;
  readonly userIds?: unknown;
  readonly states?: unknown;
  readonly producers?: readonly VoiceProducerInfo[] | null;
  readonly routerRtpCapabilities?: unknown;
}

type JoinReply = VoiceJoinResponse | null | undefined;

/** The service sends a join on to the voice server that runs the room, and that one perhaps again. */
const MAX_REDIRECTS = 2;

/** Joins the room and takes in who is there and what is allowed. Null when the session has moved on. */
export async function enterRoom(
  room: MediaRoom,
  routing: VoiceRouting,
  roomId: Id,
): Promise<VoiceJoinResponse | null> {
  const { kind, state, session } = room;
  const isCurrent = room.holdSession();
  const elapsed = stopwatch();
  logVoiceDiag("join:start", { roomId });
  const reply = await joinVoiceWithRouting(room, routing, roomId);
  if (!isCurrent()) return null;
  if (reply?.redirect?.wsUrl) throw new Error("Voice node redirect loop");
  if (!reply) {
    logVoiceDiag("join:error", { roomId, error: "no-response" });
    throw new Refusal(kind.texts.noReply);
  }
  const producers = Array.isArray(reply.producers) ? reply.producers : [];
  const users = normalizeVoiceUserIds(reply.userIds);
  const counts = { users: users.length, producers: producers.length };
  logVoiceDiag("join:response", { roomId, ms: elapsed(), ...counts });
  session.voiceSessionId = normalizeVoiceSessionId(reply.voiceSessionId);
  session.lastMigrationSeq = 0;
  kind.welcome(reply);
  // At once, since from now on the service tells only what changes.
  state.setState({
    users,
    ...(Array.isArray(reply.states) && { voiceStates: statesByUser(reply.states) }),
  });
  producers.forEach(room.remoteMedia.addProducer);
  kind.note?.({ type: "joined" });
  return reply;
}

/**
 * Asks for the room until a voice server takes the member in, or gives up silently as soon as the
 * session has moved on: the caller asks for that, too.
 */
async function joinVoiceWithRouting(
  room: TalkingRoom,
  routing: VoiceRouting,
  roomId: Id,
): Promise<JoinReply> {
  const isCurrent = room.holdSession();

  async function askToJoin(preferredNodeIds: readonly string[]): Promise<JoinReply> {
    await routing.othersHaveLeft();
    if (!isCurrent()) return null;
    const route = routing.active();
    const { socket } = route;
    const ask = { roomId, isAnswered: false };
    route.lastJoin = ask;
    try {
      const callId = room.kind.callId?.();
      const { reconnectPending, lostSessionId } = room.session;
      const payload = {
        ...(callId && { callId }),
        ...(reconnectPending && lostSessionId && { voiceSessionId: lostSessionId }),
        preferredNodeIds,
      };
      const reply = (await request(room, { socket, roomId, event: "join", payload })) as JoinReply;
      // Taken in too late: nobody may stay in a room that he has turned away from. But a newer join of
      // the room on this socket has taken the place over, and would lose it.
      const isTakenOver = route.lastJoin !== ask && route.lastJoin?.roomId === roomId;
      if (!isCurrent() && !reply?.redirect && !isTakenOver) {
        tell(room, { socket, roomId, event: "leave" });
      }
      if (reply?.redirect && route.lastJoin === ask) route.lastJoin = null;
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
