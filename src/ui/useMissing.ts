import { useCallback, useEffect, useState } from "react";
import { onNextLine } from "../core/gateway/nextLine";

/**
 * Whether the picture or sound at an address can't be had, as whoever shows it notes. It may only have been for want
 * of a line: with each next one it is asked for again, unseen, so that nothing moves for what is gone.
 */
export function useMissing(
  address: string,
  type: "image" | "audio" | "video" = "image",
): [isMissing: boolean, noteMissing: () => void] {
  const [missing, setMissing] = useState<string | null>(null);
  const isMissing = missing === address;
  useEffect(() => {
    if (!isMissing) return undefined;
    const show = (): void => setMissing((now) => (now === address ? null : now));
    return onNextLine(() => {
      const unseen = document.createElement(type === "image" ? "img" : type);
      Object.assign(unseen, { onload: show, onloadedmetadata: show, src: address });
    });
  }, [address, type, isMissing]);
  return [isMissing, useCallback(() => setMissing(address), [address])];
}
