import type { Gateway } from "../../core/gateway/listenTo";
import type { Id } from "../../core/records";
import type { FeedRequests } from "./feedRequests";

/** Whether the user is looking at the page. */
export interface PageAttention {
  isActive: () => boolean;
  /** Gives the way to end it. */
  onReturn: (listener: () => void) => () => void;
}

export const pageAttention: PageAttention = {
  isActive: () => !document.hidden && document.hasFocus(),
  onReturn(listener) {
    window.addEventListener("focus", listener);
    document.addEventListener("visibilitychange", listener);
    return () => {
      window.removeEventListener("focus", listener);
      document.removeEventListener("visibilitychange", listener);
    };
  },
};

/** Tells the service that the user has read the channel. */
export function emitChannelRead(
  channelId: Id,
  gateway: Gateway,
  { markChannelRead }: Pick<FeedRequests, "markChannelRead">,
): void {
  if (gateway.connected) {
    // An unconnected gateway would keep the mark and send it when it is long outdated.
    gateway.emit("channel.read", { channelId });
    return;
  }
  markChannelRead(channelId).catch(() => {
    // The next mark tells the same.
  });
}
