import { useState } from "react";
import { useLocation, useNavigationType } from "react-router";

/**
 * Another key with each step that the user takes himself, back or on. Pages change their address too, as "/dm" does
 * when it leads into the latest dialog: that ends nothing of what he has just opened or asked for.
 */
export function useOwnStep(): string {
  const { key, pathname, search } = useLocation();
  const type = useNavigationType();
  const address = pathname + search;
  const [last, setLast] = useState({ key, address, ownKey: key });
  if (key !== last.key) {
    // A press on the way to where one is replaces the address too, by the same one.
    const isLedOn = type === "REPLACE" && address !== last.address;
    setLast({ key, address, ownKey: isLedOn ? last.ownKey : key });
  }
  return last.ownKey;
}
