import { createContext, useContext, useEffect, useState } from "react";
import type { ReactNode } from "react";
import { useStore } from "zustand";
import type { StoreApi } from "zustand";
import { socket } from "../../core/gateway/socket";
import { holdPage } from "../../core/lazyImport";
import { useUserId } from "../../core/session/AuthProvider";
import { createOutbox } from "./outboxStore";
import type { Outbox } from "./outboxStore";

const OutboxContext = createContext<StoreApi<Outbox> | null>(null);

/** Keeps what the user writes for as long as the frame around the pages lives. */
export function OutboxProvider({ children }: { children: ReactNode }) {
  const userId = useUserId();
  const [outbox] = useState(() => createOutbox({ gateway: socket, userId }));
  useEffect(() => outbox.getState().start(), [outbox]);
  // The rest waits in the tab when the page reloads itself for a missing part of the client.
  const isDelivering = useStore(
    outbox,
    ({ letters, corrections, drafts }) =>
      letters.some(({ state, message }) => state !== "refused" || message.recording) ||
      corrections.some(({ state }) => state === "fresh" || state === "waiting") ||
      [...drafts.values()].some(({ uploading }) => uploading.length > 0),
  );
  useEffect(() => (isDelivering ? holdPage() : undefined), [isDelivering]);
  return <OutboxContext value={outbox}>{children}</OutboxContext>;
}

/** The store itself, for chats, posts and comments. */
export function useOutbox(): StoreApi<Outbox> {
  const outbox = useContext(OutboxContext);
  if (!outbox) throw new Error("useOutbox must be used within OutboxProvider");
  return outbox;
}
