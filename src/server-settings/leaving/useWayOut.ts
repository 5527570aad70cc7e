import { useEffect, useEffectEvent } from "react";
import { useNavigate } from "react-router";
import { useStore } from "zustand";
import type { ServerSettings } from "../serverSettings";

/** Leads whoever has no part in the guild any more to the others, unless he has gone elsewhere by himself. */
export function useWayOut({ leaving, deletion }: ServerSettings, onClose: () => void): void {
  const hasLeft = useStore(leaving, ({ isDone }) => isDone);
  const hasDeleted = useStore(deletion, ({ isDone }) => isDone);
  const navigate = useNavigate();
  const leadOut = useEffectEvent(() => {
    onClose();
    void navigate("/guilds", { replace: true });
  });
  useEffect(() => {
    if (hasLeft || hasDeleted) leadOut();
  }, [hasLeft, hasDeleted]);
}
