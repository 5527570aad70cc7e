import { listenTo } from "../gateway/listenTo";
import type { Gateway } from "../gateway/listenTo";
import type { Id } from "../records";

export interface ChannelRooms {
  /** Hears these channels and no others from now on. */
  follow: (channelIds: Iterable<Id>) => void;
  end: () => void;
}

/**
 * The channels whose messages the gateway sends here. Each new connection begins without rooms, so all are
 * joined again. Nothing is sent while disconnected: the gateway would keep it and send it in addition.
 */
export function joinChannelRooms(gateway: Gateway): ChannelRooms {
  let wanted: ReadonlySet<Id> = new Set();
  const joined = new Set<Id>();

  function catchUp(): void {
    if (!gateway.connected) return;
    for (const channelId of joined) {
      if (wanted.has(channelId)) continue;
      gateway.emit("channel.leave", { channelId });
      joined.delete(channelId);
    }
    for (const channelId of wanted) {
      if (joined.has(channelId)) continue;
      gateway.emit("channel.join", { channelId });
      joined.add(channelId);
    }
  }

  function follow(channelIds: Iterable<Id>): void {
    wanted = new Set(channelIds);
    catchUp();
  }

  const endListening = listenTo(gateway, {
    connect() {
      joined.clear();
      catchUp();
    },
  });
  return {
    follow,
    end() {
      endListening();
      follow([]);
    },
  };
}
