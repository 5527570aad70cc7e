import { vi } from "vitest";
import { createStore } from "zustand/vanilla";
import { aClock } from "../../core/aClock.testing";
import { aGateway } from "../../core/gateway/aGateway.testing";
import type { AuthUser, Channel, Id, PermissionKey } from "../../core/records";
import { aChannel, me } from "../feed/aFeed.testing";
import type { GuildState } from "../../guild/page/guildState";
import { createComposer } from "./composerStore";

/** For tests: a microphone that is granted, and a recorder that hears what the test says. */
export function aMicrophone() {
  const track = { stop: vi.fn<() => void>() };
  const recorders: (EventTarget & { state: string })[] = [];
  let sound = "звук";
  class Recorder extends EventTarget {
    state = "inactive";
    start() {
      this.state = "recording";
    }
    stop() {
      this.state = "inactive";
      queueMicrotask(() => {
        const data = new Blob([sound], { type: "audio/ogg" });
        this.dispatchEvent(Object.assign(new Event("dataavailable"), { data }));
        this.dispatchEvent(new Event("stop"));
      });
    }
  }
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
    },
  };
}

/** For tests: the composer of a member who is connected and may write in every text channel. */
export function aComposer(user: Partial<AuthUser> = {}) {
  const time = aClock();
  const microphone = aMicrophone();
  const { gateway, sent, receive, connect, disconnect } = aGateway();
  connect();
  const guild = createStore<
    Pick<GuildState, "guild" | "activeChannel" | "guildPermissions" | "channelPermissions">
  >(() => ({
    guild: null,
    activeChannel: null,
    guildPermissions: new Set(),
    channelPermissions: new Set<PermissionKey>(["message.send"]),
  }));
  const followOwnMessage = vi.fn<() => void>();
  const store = createComposer({
    gateway,
    guild,
    session: { getState: () => ({ user: { ...me, ...user } as AuthUser }) },
    feed: { getState: () => ({ followOwnMessage }) },
    clock: time.clock,
    media: microphone.media,
  });
  const open = (channelId: Id, changes?: Partial<Channel>): void => {
    guild.setState({ activeChannel: aChannel(channelId, changes) });
    store.getState().openChannel(channelId);
  };
  open(5);
  return {
    ...time,
    ...microphone,
    guild,
    receive,
    connect,
    disconnect,
    followOwnMessage,
    open,
    composer: store.getState,
    /** The events of this name that have gone out since the last look. */
    sentSince: (name: string) => {
      const events = sent.splice(0).filter(([event]) => event === name);
      return events.map(([, payload]) => JSON.parse(JSON.stringify(payload)) as unknown);
    },
  };
}
