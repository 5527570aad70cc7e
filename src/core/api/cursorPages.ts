import { pageOf } from "../recordFields";
import type { CursorPage, Id } from "../records";
import { apiClient } from "./apiClient";

/** A page of a list that runs from the newest item to older ones. */
export interface PageRequest {
  /** `nextCursor` of the page before; without it, the newest page. */
  beforeId?: Id | null;
  limit?: number | null;
  /** Ask the service even when a fresh page is held. */
  force?: boolean;
}

export async function requestPage<T>(
  path: string,
  { beforeId, limit }: PageRequest = {},
): Promise<CursorPage<T>> {
  const params = { beforeId: beforeId || undefined, limit: limit || undefined };
  return pageOf((await apiClient.get<CursorPage<T> | T[]>(path, { params })).data);
}
