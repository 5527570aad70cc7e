import { listOf } from "../recordFields";
import type { UserSummary } from "../records";
import { apiClient } from "./apiClient";

export async function getFriends(): Promise<UserSummary[]> {
  return listOf((await apiClient.get<UserSummary[] | null>("/friends/list")).data);
}
