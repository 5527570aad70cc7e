import { apiClient } from "./apiClient";

/** Whether the signed-in user belongs to the service's staff. It only decides what is shown. */
export async function getAdminStatus(): Promise<boolean> {
  const { data } = await apiClient.get<{ isAdmin?: boolean | null } | null>("/admin/status");
  return Boolean(data?.isAdmin);
}
