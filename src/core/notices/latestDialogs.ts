import { apiClient } from "../api/apiClient";
import { listOf } from "../recordFields";
import type { CursorPage, Dialog } from "../records";

const LIMIT = 200;

/** The user's dialogs, from the latest message down, as far as the notices know them. */
export interface LatestDialogs {
  known: () => readonly Dialog[];
  /** Fails when the service doesn't tell. */
  read: () => Promise<readonly Dialog[]>;
}

export function createLatestDialogs(): LatestDialogs {
  let known: readonly Dialog[] = [];
  return {
    known: () => known,
    async read() {
      // Not the cached first page of the dialog list: that one is shorter and may be seconds old.
      const { data } = await apiClient.get<CursorPage<Dialog> | Dialog[]>("/dm", {
        params: { limit: LIMIT },
      });
      known = listOf(data);
      return known;
    },
  };
}
