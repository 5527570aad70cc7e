import { toId } from "../recordFields";
import type { Dialog, Id } from "../records";
import { apiClient } from "./apiClient";

/** The id of the one-to-one dialog with a user, which the service opens when there is none; null when it names none. */
export async function openDirectDialog(userId: Id): Promise<Id | null> {
  const { data } = await apiClient.post<Partial<Dialog> | null>(`/dm/dialog/${userId}`);
  return toId(data?.id);
}
