import { isRefusal } from "./mediaErrorMessage";

/** Opens a device; null when that was not wanted any more once an earlier question had its answer. */
type AskForDevice = <T>(isWanted: () => boolean, open: () => Promise<T>) => Promise<T | null>;

/**
 * The browser's question for a device may stand for minutes, and outlive the session. Who is brought back into the
 * talk meanwhile is not asked once more, and his no holds there too.
 */
export function deviceQuestion(): AskForDevice {
  let standing: Promise<unknown> | null = null;
  return async (isWanted, open) => {
    if (standing) {
      try {
        await standing;
      } catch (error) {
        if (isRefusal(error)) throw error;
      }
      if (!isWanted()) return null;
    }
    const opening = open().finally(() => {
      if (standing === opening) standing = null;
    });
    standing = opening;
    return opening;
  };
}
