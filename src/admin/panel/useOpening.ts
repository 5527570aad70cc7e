import { useEffect, useEffectEvent } from "react";
import { useLocation } from "react-router";

/** For what a tab loads when it opens, and again when a link leads to it while it is open. */
export function useOpening(load: () => unknown): void {
  const { search } = useLocation();
  const open = useEffectEvent(load);
  useEffect(() => void open(), [search]);
}
