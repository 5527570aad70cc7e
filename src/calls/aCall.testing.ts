import { createStore } from "zustand/vanilla";
import { onTestFinished } from "vitest";
import { settled } from "../core/aClock.testing";
import { onCallLog } from "../core/dialogs/callLog";
import type { CallLogEntry } from "../core/dialogs/callLog";
import type { DialogRooms } from "../core/dialogs/dialogRooms";
import type { Dialog, Id, UserSummary } from "../core/records";
import { aStream, aTrack } from "../voice/session/aMediaDevice.testing";
import { aroundRoom, GATEWAY } from "../voice/session/aVoiceRoom.testing";
import { createDmCall } from "./createDmCall";
import type { CallDependencies } from "./lifecycle/callBase";
import { openCallSession } from "./session/openCallSession";

/** In the dialog 5 there is also 2, in the dialog 6 also 3, and 7 is a group of all. */
const PEOPLE: Record<Id, Id[]> = { 5: [1, 2], 6: [1, 3], 7: [1, 2, 3] };

function aDialog(id: Id): Dialog {
  const participants = (PEOPLE[id] ?? [1]).map((userId) => ({
    id: userId,
    username: `№${userId}`,
  }));
  return { id, isGroup: id === 7, participants: participants as UserSummary[] } as Dialog;
}

/**
 * For tests: the calls of the member 1, with the whole session and a service that knows who rings. Every
 * step takes a moment.
 */
export function aCall(changes: Partial<CallDependencies> = {}) {
  const around = aroundRoom();
  // What fails here is meant to.
  localStorage.setItem("devLogScopes", "none");
  const { service, gateway, clock, voice, callUi, devices, dependencies } = around;
  const { answers } = service;
  const openMicrophone = devices.getUserMedia.bind(devices);
  /** Camera and screens, as the browser gives them; none of them while `isRefused`. */
  const pictures = { asked: 0, isRefused: false, running: [] as MediaStreamTrack[] };
  async function openPicture(): Promise<MediaStream> {
    pictures.asked += 1;
    await settled(1);
    if (pictures.isRefused) throw new DOMException("refused", "NotAllowedError");
    const track = aTrack("video");
    pictures.running.push(track);
    return aStream(track);
  }
  Object.assign(devices, {
    getUserMedia: ({ video }: MediaStreamConstraints) => (video ? openPicture() : openMicrophone()),
    getDisplayMedia: openPicture,
  });
  /** The calls for which somebody rings. */
  const ringing = new Set<unknown>();
  const told: string[] = [];
  const log: CallLogEntry[] = [];
  const tones: string[] = [];
  const rooms = createStore<DialogRooms>(() => ({
    voiceStates: new Map(),
    hold: () => () => {},
    start: () => () => {},
  }));
  const endLog = onCallLog((entry) => void log.push(entry));

  for (const [event, answer] of Object.entries(answers)) answers[`dm.${event}`] = answer;
  /** As the service lists them. */
  let present: readonly Id[] = [1];
  /** By dialog. A running call keeps its id, whatever others want to call it. */
  const running = new Map<unknown, unknown>();
  function open({ dialogId, callId }: Record<string, unknown>): unknown {
    if (!running.has(dialogId)) running.set(dialogId, callId);
    return running.get(dialogId);
  }
  function end({ dialogId }: Record<string, unknown>): void {
    ringing.delete(running.get(dialogId));
    running.delete(dialogId);
  }
  answers["dm.voice.join"] = (payload, socket) => {
    for (const other of service.sockets) other.room = null;
    socket.room = payload.dialogId as Id;
    const callId = open(payload);
    return {
      voiceSessionId: `session of ${String(callId)}`,
      callId,
      userIds: present,
      producers: [],
    };
  };
  answers["dm.voice.leave"] = (payload, socket) => {
    if (socket.room !== payload.dialogId) return;
    socket.room = null;
    end(payload);
  };
  answers["dm.voice.invite"] = (payload) => void ringing.add(open(payload));
  answers["dm.voice.end"] = (payload) => {
    const isRunning = service.rooms().includes(payload.dialogId as Id);
    if (running.get(payload.dialogId) === payload.callId && !isRunning) end(payload);
  };

  const call = createDmCall({
    gateway: Object.assign(gateway, { onAny: () => {}, offAny: () => {} }),
    gatewayUrl: GATEWAY,
    awaitGateway: () => settled(1),
    session: dependencies.session,
    voice,
    callUi,
    rooms,
    tellUser: ({ text = "" }) => told.push(text),
    isDialogOpen: () => true,
    async getDialog(dialogId) {
      await settled(1);
      return aDialog(dialogId);
    },
    getUser: (id) => Promise.resolve({ id, username: `№${id}` } as UserSummary),
    async loadSession() {
      await settled(1);
      return (base) => openCallSession(base, dependencies);
    },
    createCallTone(mode) {
      tones.push(mode);
      return { stop: () => void tones.splice(tones.indexOf(mode), 1) };
    },
    onLeaving: () => () => {},
    clock,
    ...changes,
  });
  const stop = call.start();
  onTestFinished(() => {
    stop();
    endLog();
    localStorage.clear();
  });

  return {
    ...around,
    ...call,
    stop,
    rooms,
    ringing,
    told,
    /** How often a picture was asked for, and how many are live. */
    pictures: () => ({
      asked: pictures.asked,
      live: pictures.running.filter(({ readyState }) => readyState === "live").length,
    }),
    refusePictures: () => (pictures.isRefused = true),
    log: () => log.splice(0).map(({ type, dialogId }) => `${type} ${dialogId}`),
    tones,
    now: () => {
      const media = call.media.getState();
      return { ...call.store.getState(), ...media, muted: !media.wishes.microphone };
    },
    status: () => call.store.getState().callState.status,
    callId: () => call.store.getState().callState.callId,
    invited: (dialogId: Id, more: object = {}): void => {
      const invitation = { dialogId, fromUserId: 2, callId: "theirs", callType: "audio", ...more };
      open(invitation);
      gateway.receive("dm.voice.invite", invitation);
    },
    /** For whoever joins from now on. */
    listsPeople: (userIds: readonly Id[]) => void (present = userIds),
    /** Somebody has come into the call's room, or left it. */
    showsPeople: (dialogId: Id, userIds: readonly Id[]): void => {
      present = userIds;
      gateway.receive("dm.voice.users", { dialogId, userIds });
    },
    /** What was sent about calls since the last look. */
    said: () =>
      service
        .sentSince()
        .map(({ event }) => event.replace("dm.voice.", ""))
        .filter((event) => ["invite", "join", "leave", "accept", "reject", "end"].includes(event)),
  };
}
