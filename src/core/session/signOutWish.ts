import { refusalStatus } from "../api/refusal";
import { toId } from "../recordFields";
import type { Id } from "../records";
import { storedText } from "../storedPreference";

/** Held from a sign-out until the service has heard of it or somebody signs in anew. */
const wish = storedText("signOutWished");
const DRAFTS_OF = "draftsOf:";

export interface SignOut {
  /** Whose drafts go with it, in every tab; without one they wait for him. */
  draftsOf?: Id | null;
}

/**
 * The page can't remove the session's cookies itself. A sign-out that doesn't reach the service is
 * therefore remembered, or the next visit would still be signed in.
 */
export function createSignOutWish(endSession: (signal: AbortSignal) => Promise<void>) {
  let request = new AbortController();

  /** Never fails, and nobody has to wait for it. */
  async function carryOut(): Promise<void> {
    request.abort();
    const { signal } = (request = new AbortController());
    try {
      await endSession(signal);
    } catch (error) {
      // Whoever is not signed in has nothing to end. After any other failure the next visit tries again.
      if (refusalStatus(error) !== 401) return;
    }
    if (!signal.aborted) wish.remove();
  }

  return {
    isHeld: () => wish.read() !== "",
    carryOut,
    make({ draftsOf }: SignOut): Promise<void> {
      wish.write(draftsOf ? `${DRAFTS_OF}${draftsOf}` : "keepsDrafts");
      return carryOut();
    },
    /** Keeps a late answer from clearing the cookies of a session that begins now. */
    interrupt: () => request.abort(),
    forget: () => wish.remove(),
  };
}

/** Tells of other tabs, which share the cookies and the wish. */
export function followSignOutWish(changes: {
  made: (signOut: SignOut) => void;
  gone: () => void;
}): () => void {
  return wish.follow((held) =>
    held ? changes.made({ draftsOf: toId(held.split(DRAFTS_OF)[1]) }) : changes.gone(),
  );
}
