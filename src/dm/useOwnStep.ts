import { useState } from "react";
import { useLocation, useNavigationType } from "react-router";

/**
 * Another key with each step that the user takes himself. The pages lead on too, from "/dm" into the latest dialog
 * and out of one that has gone, and what he has just opened over them stays open then.
 */
export function useOwnStep(): string {
  const { key, pathname } = useLocation();
  const type = useNavigationType();
  const [last, setLast] = useState({ key, pathname, ownKey: key });
  if (key !== last.key) {
    // A press on the way to where one is replaces the address too, by itself.
    const isLedOn = type === "REPLACE" && pathname !== last.pathname;
    setLast({ key, pathname, ownKey: isLedOn ? last.ownKey : key });
  }
  return last.ownKey;
}
