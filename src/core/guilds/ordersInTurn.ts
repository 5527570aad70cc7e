import type { Id } from "../records";

export type Places = readonly { readonly id: Id; readonly position: number }[];

interface Order<Wanted> {
  /** Fails with the refusal. */
  send: (wanted: Wanted) => Promise<unknown>;
  /** Lays what is on its way over the list; null shows the list as the service keeps it. */
  show: (wanted: Wanted | null) => void;
  /** The service has taken this order. */
  take: (wanted: Wanted) => void;
  refuse: (refusal: unknown) => void;
}

/**
 * For lists in which every press moves something at once. Orders go out one after another, each time the
 * newest there is; a refusal leads back to the last one that the service has taken. The result resolves
 * when nothing is on its way any more, to whether the last order was taken.
 */
export function ordersInTurn<Wanted extends object = Places>(order: Order<Wanted>) {
  const { send, show, take, refuse } = order;
  let wanted: Wanted | null = null;
  let sending: Promise<boolean> | null = null;

  async function sendAll(): Promise<boolean> {
    let isTaken = true;
    while (wanted) {
      const sent: Wanted = wanted;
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

  return (next: Wanted): Promise<boolean> => {
    wanted = next;
    show(wanted);
    return (sending ??= sendAll());
  };
}
