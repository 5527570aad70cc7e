/*
 * Wires the calling code to stores made for one page, and hands back a single object through which
 * a test acts and looks. Events flow in from the shared socket, the call log and the call's own
 * stores; `now` gathers them into one plain result. Listeners and the capture counter are set up
 * before the socket connects, so that nothing which follows the connection goes uncounted.
 */
import { createStore } from "zustand/vanilla";
import { callPageDependencies } from "../../src/calls/callPageDependencies";
import { createDmCall } from "../../src/calls/createDmCall";
import { createDialogRooms } from "../../src/core/dialogs/dialogRooms";
import { onCallLog } from "../../src/core/dialogs/callLog";
import type { CallLogEntry } from "../../src/core/dialogs/callLog";
import { connectSocket, socket } from "../../src/core/gateway/socket";
import type { AuthUser, Id } from "../../src/core/records";
import { createCallUiStore } from "../../src/voice/callUiStore";
import { createVoiceStore } from "../../src/voice/voiceStore";
import { watchCaptures } from "./captures";
import { hearOthers } from "./hearing";

/** Somebody who can call and be called, without the screens around him. */
export function openCalls(userId: Id) {
  const session = createStore(() => ({ user: { id: userId, username: "" } as AuthUser }));
  const voice = createVoiceStore();
  const callUi = createCallUiStore();
  const rooms = createDialogRooms(socket);
  // `told` and `log` only grow, so a test sees the whole history in order and not just the latest
  // entry.
  const told: string[] = [];
  const log: CallLogEntry["type"][] = [];
  // Tones begun less tones stopped: two begun and one stopped leave 1, which still counts as
  // ringing. Each tone has to be stopped just once, as every stop subtracts.
  let rings = 0;
  onCallLog(({ type }) => void log.push(type));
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
    createCallTone: () => {
      rings += 1;
      return { stop: () => (rings -= 1) };
    },
  });
  call.start();
  connectSocket();

  // Looked up at each use, since the session changes with the calls; undefined while there is
  // none.
  const room = () => call.session.getState()?.room;

  // The store's state is spread once, here, so its plain values stay as they were at opening. What
  // changes later has to be read through `now`.
  return {
    ...call.store.getState(),
    media: call.media,
    room,
    captures,
    /** Before that nobody can call him. */
    isReachable: () => socket.connected,
    ...hearOthers(call.media, room),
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
