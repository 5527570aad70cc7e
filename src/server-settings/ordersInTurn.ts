import type { Id } from "../core/records";

export type Places = readonly { readonly id: Id; readonly position: number }[];

interface Order {
  /** Fails with the refusal. */
  send: (places: Places) => Promise<unknown>;
  /** Lays what is on its way over the list; null shows the list as the service keeps it. */
  show: (wanted: Places | null) => void;
  /** The service has taken this order. */
  take: (places: Places) => void | Promise<void>;
  refuse: (refusal: unknown) => void;
}

/**
 * For lists in which every press moves something at once. Orders go out one after another, each time the
 * newest there is; a refusal leads back to the last one that the service has taken.
 */
export function ordersInTurn({
  send,
  show,
  take,
  refuse,
}: Order): (places: Places) => Promise<void> {
  let wanted: Places | null = null;
  let isSending = false;

  return async (places) => {
    wanted = places;
    show(wanted);
    if (isSending) return;
    isSending = true;
    while (wanted) {
      const sent: Places = wanted;
      try {
        await send(sent);
        await take(sent);
        if (wanted === sent) wanted = null;
      } catch (refusal) {
        wanted = null;
        refuse(refusal);
      }
    }
    isSending = false;
    show(null);
  };
}
