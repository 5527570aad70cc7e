import type { StoreApi } from "zustand";
import type { StoredPreference } from "../core/storedPreference";

/** Makes what is changed in a tab a draft: it outlasts the window, the page and the session. */
export function keepEdits<Edits extends object>(
  store: StoreApi<{ readonly edits: Edits }>,
  draft: Pick<StoredPreference<Edits>, "read" | "write" | "remove">,
): void {
  store.setState({ edits: draft.read() });
  store.subscribe(({ edits }, { edits: before }) => {
    if (edits === before) return;
    if (Object.keys(edits).length > 0) draft.write(edits);
    else draft.remove();
  });
}
