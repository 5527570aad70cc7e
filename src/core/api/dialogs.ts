import { pageOf, toId } from "../recordFields";
import type { IdLike } from "../recordFields";
import type {
  CursorPage,
  Dialog,
  DialogPreference,
  DmAttachment,
  DmMessage,
  Id,
  Time,
} from "../records";
import { apiClient } from "./apiClient";
import type { PageRequest } from "./cursorPages";
import { messageHistory } from "./messageHistory";
import { createSessionCache } from "./requestCaches";

const DIALOGS_TTL_MS = 5000;
const DIALOG_INFO_TTL_MS = 15000;
const DIALOG_HISTORY_TTL_MS = 15000;
const DIALOG_PINS_TTL_MS = 15000;
const DIALOG_CACHE_LIMIT = 40;
const HISTORY_CACHE_LIMIT = 40;
const PIN_CACHE_LIMIT = 40;
const PAGE_SIZE = 50;

/** The first page of the list only. */
const dialogsCache = createSessionCache<CursorPage<Dialog>>({ ttlMs: DIALOGS_TTL_MS, maxSize: 1 });
const dialogInfoCache = createSessionCache<Dialog>({
  ttlMs: DIALOG_INFO_TTL_MS,
  maxSize: DIALOG_CACHE_LIMIT,
});
const dialogHistoryCache = createSessionCache<CursorPage<DmMessage>>({
  ttlMs: DIALOG_HISTORY_TTL_MS,
  maxSize: HISTORY_CACHE_LIMIT,
});
const dialogPinsCache = createSessionCache<DmMessage[]>({
  ttlMs: DIALOG_PINS_TTL_MS,
  maxSize: PIN_CACHE_LIMIT,
});

export async function getDialogsPage({
  beforeId,
  limit = PAGE_SIZE,
  force = false,
}: PageRequest = {}): Promise<CursorPage<Dialog>> {
  const params = { limit: limit || undefined, beforeId: beforeId || undefined };
  const request = async (): Promise<CursorPage<Dialog>> =>
    pageOf((await apiClient.get<CursorPage<Dialog> | Dialog[]>("/dm", { params })).data);
  return beforeId ? request() : dialogsCache.getOrFetch("root", request, { force });
}

export async function getDialogById(
  dialogId: IdLike,
  { force = false }: { force?: boolean } = {},
): Promise<Dialog | null> {
  const id = toId(dialogId);
  if (id === null) return null;
  return dialogInfoCache.getOrFetch(
    id,
    async () => (await apiClient.get<Dialog>(`/dm/dialog/${id}`)).data,
    { force },
  );
}

/** The id of the one-to-one dialog with a user, which the service opens when there is none; null when it names none. */
export async function openDirectDialog(userId: Id): Promise<Id | null> {
  const { data } = await apiClient.post<Dialog | null>(`/dm/dialog/${userId}`);
  // Its page opens next, and can be written in at once.
  if (data) setCachedDialog(data.id, data);
  return toId(data?.id);
}

/**
 * A group of the user and these people. An existing one of exactly the same people is answered instead,
 * unless a new one is asked for.
 */
export async function createGroupDialog(
  participantIds: readonly Id[],
  { forceNew }: { forceNew?: boolean } = {},
): Promise<Dialog> {
  return (await apiClient.post<Dialog>("/dm/group-dialog", { participantIds, forceNew })).data;
}

export const dialogMessages = messageHistory<DmMessage>({
  pagePath: (id) => `/dm/${id}`,
  pinsPath: (id) => `/dm/${id}/pins`,
  pageCache: dialogHistoryCache,
  pinCache: dialogPinsCache,
  pageSize: PAGE_SIZE,
});
export const {
  page: getDialogMessages,
  pins: getDialogPins,
  prefetchPage: prefetchDialogMessages,
  prefetchPins: prefetchDialogPins,
  peekPage: peekCachedDialogMessages,
  peekPins: peekCachedDialogPins,
  keepPage: setCachedDialogMessages,
  keepPins: setCachedDialogPins,
} = dialogMessages;

/** Nobody waits for it: a failure has nobody to go to. */
export function prefetchDialog(dialogId: IdLike): Promise<Dialog | null> {
  return getDialogById(dialogId).catch(() => null);
}

export function peekCachedDialog(dialogId: IdLike): Dialog | null {
  return dialogInfoCache.peek(toId(dialogId));
}

export function setCachedDialog(dialogId: IdLike, dialog: Dialog): void {
  dialogInfoCache.set(toId(dialogId), dialog);
}

/** The dialog has gone, or the user from it: nothing kept may bring it back. */
export function forgetDialog(dialogId: Id): void {
  dialogsCache.invalidate();
  dialogInfoCache.invalidate(dialogId);
  dialogMessages.forget(dialogId);
}

export interface DialogReadRow {
  user: { id: Id };
  lastReadAt: Time;
}

export async function getDialogReadState(dialogId: IdLike): Promise<DialogReadRow[]> {
  const id = toId(dialogId);
  if (id === null) return [];
  return (await apiClient.get<DialogReadRow[]>(`/dm/dialog/${id}/read`)).data;
}

/** Tells the service, for the time when the gateway is down; the unread badges are the notification centre's. */
export async function markDialogRead(
  dialogId: IdLike,
): Promise<{ lastReadAt?: Time | null } | null> {
  const id = toId(dialogId);
  if (id === null) return null;
  return (await apiClient.post<{ lastReadAt?: Time | null }>(`/dm/dialog/${id}/read`)).data;
}

export async function updateDialogPreferences(
  dialogId: IdLike,
  { pinned, muted }: { pinned?: boolean; muted?: boolean },
): Promise<DialogPreference | null> {
  const id = toId(dialogId);
  if (id === null) return null;
  return (
    await apiClient.patch<DialogPreference>(`/dm/dialog/${id}/preferences`, { pinned, muted })
  ).data;
}

export async function uploadDialogAttachment(
  dialogId: Id,
  file: Blob,
  signal?: AbortSignal,
  onUploadProgress?: (sent: { loaded: number }) => void,
): Promise<DmAttachment> {
  const path = `/dm/${dialogId}/attachments`;
  return (await apiClient.postForm<DmAttachment>(path, { file }, { signal, onUploadProgress }))
    .data;
}
