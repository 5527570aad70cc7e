import { useEffect } from "react";
import type { ComponentType } from "react";
import { createStore, useStore } from "zustand";
import type { StoreApi } from "zustand";
import { onNextLine } from "../core/gateway/nextLine";
import { lazyImportWithRecovery } from "../core/lazyImport";

interface ClientPartState<Props> {
  /** Null until the part has arrived. */
  View: ComponentType<Props> | null;
  failed: boolean;
}

/** A view that comes as a file of its own when it is first needed, and then stays. */
export interface ClientPart<Props = object> {
  state: StoreApi<ClientPartState<Props>>;
  /** Ends when the part is there or has failed; never fails itself. */
  load(): Promise<void>;
}

/** `context` names the part in the log when it does not load. */
export function clientPart<Props = object>(
  context: string,
  importer: () => Promise<{ default: ComponentType<Props> }>,
): ClientPart<Props> {
  const state = createStore<ClientPartState<Props>>(() => ({ View: null, failed: false }));
  let loading: Promise<void> | null = null;

  async function fetchPart(): Promise<void> {
    state.setState({ failed: false });
    try {
      const part = await lazyImportWithRecovery(importer, context);
      state.setState({ View: part.default });
    } catch (error) {
      // Into the log and to whoever watches over the page's errors.
      reportError(error);
      state.setState({ failed: true });
      loading = null;
    }
  }

  return { state, load: () => (loading ??= fetchPart()) };
}

/**
 * Follows a part and, once it is wanted, loads it, with the next line if it has to be. React's own waiting
 * boundaries would hold a part back for up to 300 ms after a loading page was shown; here it is drawn as soon as
 * it arrives.
 */
export function useClientPart<Props>(part: ClientPart<Props>, wanted = true) {
  useEffect(() => {
    if (wanted) {
      void part.load();
    }
  }, [part, wanted]);
  const state = useStore(part.state);
  const isMissed = wanted && state.failed;
  useEffect(() => {
    return isMissed ? onNextLine(() => void part.load()) : undefined;
  }, [part, isMissed]);
  return state;
}
