import { useEffect } from "react";
import { useStore } from "zustand";
import type { StoreApi } from "zustand";
import type { Steps } from "./steps";

/** The line of a tab that tells itself how its steps went. It stays in sight however long the tab is. */
export function StepOutcome({ steps }: { steps: StoreApi<Steps> }) {
  const error = useStore(steps, (state) => state.error);
  const notice = useStore(steps, (state) => state.notice);
  // Whoever comes back to the tab has read it.
  useEffect(() => steps.setState({ error: null }), [steps]);
  return (
    <div className="server-outcome">
      {error && (
        <p className="settings-error" role="alert">
          {error}
        </p>
      )}
      <output className="server-notice">{notice}</output>
    </div>
  );
}
