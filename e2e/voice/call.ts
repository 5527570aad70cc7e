import { createStore } from "zustand/vanilla";
import { callPageDependencies } from "../../src/calls/callPageDependencies";
import { createDmCall } from "../../src/calls/createDmCall";
import { createDialogRooms } from "../../src/core/dialogs/dialogRooms";
import { CALL_LOG_EVENT } from "../../src/core/dialogs/callLog";
import type { CallLogEntry } from "../../src/core/dialogs/callLog";
import { connectSocket, socket } from "../../src/core/gateway/socket";
import type { AuthUser, Id } from "../../src/core/records";
import { createCallUiStore } from "../../src/voice/callUiStore";
import { createVoiceStore } from "../../src/voice/voiceStore";
import { watchCaptures } from "./captures";

/** Somebody who can call and be called, without the screens around him. */
export function openCalls(userId: Id) {
  const session = createStore(() => ({ user: { id: userId, username: "" } as AuthUser }));
  const voice = createVoiceStore();
  const callUi = createCallUiStore();
  const rooms = createDialogRooms({ gateway: socket, session });
  const told: string[] = [];
  const log: CallLogEntry["type"][] = [];
  let rings = 0;
  window.addEventListener(CALL_LOG_EVENT, (event) =>
    log.push((event as CustomEvent<CallLogEntry>).detail.type),
  );
  rooms.getState().start();
  const captures = watchCaptures();

  const call = createDmCall({
    ...callPageDependencies({
      session,
      voice,
      callUi,
      rooms,
      tellUser: ({ text = "" }) => told.push(text),
    }),
    createRingtone: () => {
      rings += 1;
      return { stop: () => (rings -= 1) };
    },
  });
  call.start();
  connectSocket();

  const room = () => call.session.getState()?.room;
  // Browsers decode only what is played.
  const players = new Map<Id, HTMLAudioElement>();
  call.media.subscribe(({ remoteStreams }, before) => {
    // Each element that plays changes the state again.
    if (remoteStreams === before.remoteStreams) return;
    for (const { userId, stream } of remoteStreams) {
      const player = players.get(userId) ?? new Audio();
      players.set(userId, player);
      room()?.output.registerAudioElement(userId, player, stream);
    }
  });

  return {
    ...call.store.getState(),
    media: call.media,
    room,
    captures,
    /** Before that nobody can call him. */
    isReachable: () => socket.connected,
    /** Energy of all that has arrived, which grows while there is something to hear; and pictures. */
    async received() {
      const sum = { sound: 0, pictures: 0 };
      const report = await room()?.session.recvTransport?.getStats();
      report?.forEach((entry: Record<string, unknown>) => {
        if (entry.type !== "inbound-rtp") return;
        sum.sound += Number(entry.totalAudioEnergy ?? 0);
        sum.pictures += Number(entry.framesDecoded ?? 0);
      });
      return sum;
    },
    /** What a test looks at, as it can travel to it. */
    now() {
      const { callState, callWarning, callError, micError } = call.store.getState();
      const { connected, wishes, users, cameraOn, screenOn, remoteStreams } = call.media.getState();
      return {
        ...callState,
        connected,
        muted: !wishes.microphone,
        users,
        cameraOn,
        screenOn,
        heard: remoteStreams.map((remote) => remote.userId),
        told,
        log,
        texts: [callWarning, callError, micError].filter(Boolean),
        isRinging: rings > 0,
        ...captures.now(),
      };
    },
  };
}
