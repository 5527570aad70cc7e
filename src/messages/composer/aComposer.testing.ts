/*
 * Builds a real composer store over a fake gateway, clock and microphone, so that tests can act
 * through its methods and look at what goes out. Everything but the store itself is shared between
 * pages: openPage makes a second composer over the same outbox, kind and session. The gateway is
 * connected and the outbox started before the first page opens, and that page begins in place 5.
 */
import { vi } from "vitest";
import { createStore } from "zustand";
import { aClock } from "../../core/aClock.testing";
import { aGateway } from "../../core/gateway/aGateway.testing";
import type { AuthUser, Id } from "../../core/records";
import { me } from "../feed/aFeed.testing";
import { aChatKind } from "../aChatKind.testing";
import type { ChatKind } from "../chatKind";
import { aMessage } from "../aMessage.testing";
import { createOutbox } from "../outbox/outboxStore";
import { createComposer } from "./composerStore";

/** For tests: a microphone that is granted, and a recorder that hears what the test says. */
function aMicrophone() {
  const track = { stop: vi.fn<() => void>() };
  const recorders: Recorder[] = [];
  let sound = "звук";
  class Recorder extends EventTarget {
    state = "inactive";
    start() {
      this.state = "recording";
    }
    stop() {
      this.state = "inactive";
      // The events come after stop() has returned, data before the end, as with a real recorder.
      // The sound is read at that moment, so hear("") gives an empty recording.
      queueMicrotask(() => {
        const data = new Blob([sound], { type: "audio/ogg" });
        this.dispatchEvent(Object.assign(new Event("dataavailable"), { data }));
        this.dispatchEvent(new Event("stop"));
      });
    }
  }
  // The single track is shared by every stream opened here, so its stop counts calls over all
  // recordings of a test.
  return {
    track,
    recorders,
    hear: (heard: string) => void (sound = heard),
    media: {
      openMicrophone: vi.fn<() => Promise<MediaStream>>(
        async () => ({ getTracks: () => [track] }) as unknown as MediaStream,
      ),
      createRecorder: () => {
        const recorder = new Recorder();
        recorders.push(recorder);
        return recorder as unknown as MediaRecorder;
      },
      finish: async (recording: Blob) => recording,
    },
  };
}

/** For tests: the composer of a member who is connected and may write everywhere. */
export function aComposer(user: Partial<AuthUser> = {}, files: Partial<ChatKind["files"]> = {}) {
  const time = aClock();
  const microphone = aMicrophone();
  const { gateway, sent, receive, connect, disconnect } = aGateway();
  connect();
  const plain = aChatKind(gateway);
  const kind = { ...plain, files: { ...plain.files, ...files } };
  const scrollToBottom = vi.fn<() => void>();
  const session = createStore(() => ({ user: { ...me, ...user } as AuthUser }));
  const outbox = createOutbox({ gateway, userId: user.id ?? me.id, clock: time.clock });
  outbox.getState().start();
  // One variable for all pages, read by each feed when it is asked: a page opened later moves the
  // place for the earlier ones too.
  let placeId: Id | null = null;
  /** As the page of the chat opens, and opens again when the user comes back to it. */
  function openPage() {
    const store = createComposer({
      kind,
      gateway,
      session,
      outbox,
      feed: { getState: () => ({ placeId, messages: [aMessage({ id: 100 })], scrollToBottom }) },
      clock: time.clock,
      media: microphone.media,
    });
    const open = (id: Id): void => {
      // Set before the store opens the place, so that a composer that asks the feed meanwhile
      // finds the new one.
      placeId = id;
      store.getState().open(id);
    };
    open(5);
    return { open, composer: store.getState };
  }
  return {
    ...openPage(),
    openPage,
    ...time,
    ...microphone,
    outbox: outbox.getState,
    rights: kind.rights,
    receive,
    connect,
    disconnect,
    scrollToBottom,
    // Takes the events out, so the next look begins with an empty list.
    allSent: () => sent.splice(0),
    /** The events of this name that have gone out since the last look. */
    sentSince: (name: string) => {
      // The whole list is emptied, not just this name: asking for typing events also throws away
      // any message.send that went out before. Use allSent where the order of different events
      // matters.
      const events = sent.splice(0).filter(([event]) => event === name);
      // The round trip through JSON leaves what could travel over the wire; fields that are
      // undefined disappear.
      return events.map(([, payload]) => JSON.parse(JSON.stringify(payload)) as unknown);
    },
  };
}
