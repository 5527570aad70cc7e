import { isWithin } from "../../core/clock";
import { normalizeVoiceUserIds } from "../../core/recordFields";
import type { Id } from "../../core/records";
import type { VoiceProducerInfo } from "../../voice/session/people/remoteMedia";
import { statesByUser } from "../../voice/session/people/roomMembers";
import type { VoiceRoom } from "../../voice/session/voiceRoom";
import type { CallBase } from "../lifecycle/callBase";

const LOOK_EVERY_MS = 3000;
const FIRST_SOUND_MS = 12_000;
const STALLED_MS = 8000;
const BETWEEN_WARNINGS_MS = 15_000;
/** Reading the lists costs the service a join. */
const READ_AFTER_MS = [2000, 5000, 9000];

interface Hearing {
  bytes: number;
  /** When the last sound arrived, or the listening began. */
  at: number;
  hasHeard: boolean;
}

/** Notices that somebody should be heard and is not, and does something about it. */
export function missingSound(call: CallBase, room: VoiceRoom): { readListsSoon: () => void } {
  const { store, media, dependencies } = call;
  const { clock } = dependencies;
  const { remoteMedia, signalling } = room;
  let reads = 0;
  let endWaiting: (() => void) | null = null;
  let warnedAt = -Infinity;

  const others = (): Id[] => media.getState().users.filter((id) => id !== room.ownId());

  function isHeard(userId: Id): boolean {
    return [...remoteMedia.consumers.values()].some(
      ({ kind, producerId }) =>
        kind === "audio" && remoteMedia.producers.get(producerId)?.userId === userId,
    );
  }

  function readListsSoon(): void {
    const wait = READ_AFTER_MS[reads];
    if (endWaiting || wait === undefined || !isTalking()) return;
    endWaiting = clock.after(wait, () => {
      endWaiting = null;
      if (others().every(isHeard)) return;
      reads += 1;
      readLists().catch(() => {
        // The next cause to look asks again.
      });
    });
  }

  /**
   * A second join is answered with everything that the room holds now. It names the session that it is for: where
   * the user has gone on on another device meanwhile, it would take the talk from there.
   */
  async function readLists(): Promise<void> {
    const isCurrent = room.holdSession();
    const { callId } = store.getState().callState;
    const { voiceSessionId } = room.session;
    const reply = await signalling.emitVoiceAsync<{
      userIds?: unknown;
      states?: unknown;
      producers?: readonly VoiceProducerInfo[];
    }>("join", { ...(callId && { callId }), voiceSessionId, preferredNodeIds: [] });
    if (!isCurrent()) return;
    if (Array.isArray(reply?.userIds)) {
      media.setState({ users: normalizeVoiceUserIds(reply.userIds) });
    }
    if (Array.isArray(reply?.states)) media.setState({ voiceStates: statesByUser(reply.states) });
    for (const producer of reply?.producers ?? []) {
      remoteMedia.addProducer(producer);
      if (producer.producerId) await remoteMedia.consumeProducer(producer.producerId);
      if (!isCurrent()) return;
    }
  }

  async function soundBytes(): Promise<number | null> {
    const report = await room.session.recvTransport?.getStats();
    if (!report) return null;
    let bytes = 0;
    report.forEach((entry: { type: string; kind?: string; bytesReceived?: number }) => {
      if (entry.type === "inbound-rtp" && entry.kind === "audio") bytes += entry.bytesReceived ?? 0;
    });
    return bytes;
  }

  function warn(callWarning: string): void {
    if (isWithin(BETWEEN_WARNINGS_MS, warnedAt, clock.now())) return;
    warnedAt = clock.now();
    store.setState({ callWarning });
    readListsSoon();
    // One that is being mended would never be given up for a new session if it began anew each time.
    room.recovery.restartIce(({ connectionState }) => connectionState === "connected");
  }

  async function look(hearing: Hearing): Promise<void> {
    const isCurrent = room.holdSession();
    const bytes = await soundBytes();
    if (bytes === null || !isCurrent()) return;
    const now = clock.now();
    if (bytes > hearing.bytes) {
      Object.assign(hearing, { bytes, at: now, hasHeard: true });
      return;
    }
    if (others().some((id) => !isHeard(id))) readListsSoon();
    const { voiceStates } = media.getState();
    const isSilent = others().every((id) => voiceStates.get(id)?.muted || !isHeard(id));
    if (isSilent) {
      hearing.at = now;
      return;
    }
    const silence = now - hearing.at;
    const isUnstable = room.session.recvTransport?.connectionState !== "connected";
    if (!hearing.hasHeard && silence > FIRST_SOUND_MS) {
      warn("Звук не приходит. Пробуем восстановить соединение...");
    } else if (hearing.hasHeard && isUnstable && silence > STALLED_MS) {
      warn("Проблемы со звуком. Пробуем восстановить соединение...");
    }
  }

  const isTalking = (): boolean =>
    store.getState().callState.status === "connected" && media.getState().connected;

  call.follow(
    () => [isTalking()],
    (talks) => {
      reads = 0;
      if (!talks) return undefined;
      readListsSoon();
      const hearing: Hearing = { bytes: 0, at: clock.now(), hasHeard: false };
      const endLooking = clock.every(LOOK_EVERY_MS, () => {
        look(hearing).catch(() => {
          // A transport that goes while it is asked has nothing to tell.
        });
      });
      return () => {
        endLooking();
        endWaiting?.();
        endWaiting = null;
      };
    },
  );

  call.follow(() => [media.getState().users], readListsSoon);

  return { readListsSoon };
}
