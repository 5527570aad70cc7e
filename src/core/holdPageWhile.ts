import type { StoreApi } from "zustand/vanilla";
import { holdPage } from "./lazyImport";
import { whenChanged } from "./whenChanged";

/** For stores in which files wait or something is on its way: the page doesn't reload itself meanwhile. */
export function holdPageWhile<State>(
  store: Pick<StoreApi<State>, "getState" | "subscribe">,
  isNeeded: (state: State) => boolean,
): () => void {
  const read = (): boolean => isNeeded(store.getState());
  return whenChanged(
    [store],
    () => [read()],
    () => (read() ? holdPage() : undefined),
  );
}
