import type { Dialog, Id } from "../records";
import { apiClient } from "./apiClient";

/** Each answers with the group as it is now, and some services with nothing. */
type Answer = Promise<Dialog | null>;

export interface GroupSettings {
  name?: string;
  /** The last three are the owner's to change. */
  allowClearForAll?: boolean;
  allowRenameByParticipants?: boolean;
  allowInvitesByParticipants?: boolean;
}

export async function updateGroupDialog(dialogId: Id, settings: GroupSettings): Answer {
  return (await apiClient.patch<Dialog | null>(`/dm/dialog/${dialogId}`, settings)).data || null;
}

export async function addGroupParticipants(dialogId: Id, participantIds: readonly Id[]): Answer {
  const path = `/dm/dialog/${dialogId}/participants`;
  return (await apiClient.post<Dialog | null>(path, { participantIds })).data || null;
}

export async function removeGroupParticipant(dialogId: Id, userId: Id): Answer {
  const path = `/dm/dialog/${dialogId}/participants/${userId}`;
  return (await apiClient.delete<Dialog | null>(path)).data || null;
}
