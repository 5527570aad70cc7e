import type { Id } from "../records";

export type Places = readonly { readonly id: Id; readonly position: number }[];

interface Order {
  /** Fails with the refusal. */
  send: (places: Places) => Promise<unknown>;
  /** Lays what is on its way over the list; null shows the list as the service keeps it. */
  show: (wanted: Places | null) => void;
  /** The service has taken this order. */
  take: (places: Places) => void;
  refuse: (refusal: unknown) => void;
}

/**
 * For lists in which every press moves something at once. Orders go out one after another, each time the
 * newest there is; a refusal leads back to the last one that the service has taken. The result resolves
 * when nothing is on its way any more, to whether the last order was taken.
 */
export function ordersInTurn({ send, show, take, refuse }: Order) {
  let wanted: Places | null = null;
  let sending: Promise<boolean> | null = null;

  async function sendAll(): Promise<boolean> {
    let isTaken = true;
    while (wanted) {
      const sent: Places = wanted;
      try {
        await send(sent);
        isTaken = true;
        if (wanted === sent) wanted = null;
        take(sent);
      } catch (refusal) {
        isTaken = false;
        wanted = null;
        refuse(refusal);
      }
    }
    sending = null;
    show(null);
    return isTaken;
  }

  return (places: Places): Promise<boolean> => {
    wanted = places;
    show(wanted);
    return (sending ??= sendAll());
  };
}
