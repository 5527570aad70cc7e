import type { StoreApi } from "zustand/vanilla";
import { holdPage } from "./lazyImport";
import { whenChanged } from "./whenChanged";

/** For stores in which files wait or something is on its way: the page doesn't reload itself meanwhile. */
export function holdPageWhile<State>(
  store: Pick<StoreApi<State>, "getState" | "subscribe">,
  isNeeded: (state: State) => boolean,
): () => void {
  return whenChanged(
    [store],
    () => [isNeeded(store.getState())],
    (isHeld) => (isHeld ? holdPage() : undefined),
  );
}
