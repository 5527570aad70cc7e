import { isRefusal } from "./mediaErrorMessage";

/** Opens a device; null when nobody wants it any more by then. */
type AskForDevice<T> = (isWanted: () => boolean, open: () => Promise<T>) => Promise<T | null>;

/**
 * The browser's question for a device may stand for minutes, and outlive the session. Who is brought back into the
 * talk meanwhile is not asked once more, and his no holds there too. Each device is given back before the next one is
 * opened: many phones open one at a time.
 */
export function deviceQuestion<T>(giveBack: (opened: T) => void): AskForDevice<T> {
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
    const opening = openIfWanted().finally(() => {
      if (standing === opening) standing = null;
    });
    standing = opening;
    return opening;

    async function openIfWanted(): Promise<T | null> {
      const opened = await open();
      if (isWanted()) return opened;
      giveBack(opened);
      return null;
    }
  };
}
