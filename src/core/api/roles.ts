import type { Id, Role } from "../records";
import { apiClient } from "./apiClient";

export async function listRoles(guildId: Id): Promise<Role[]> {
  return (await apiClient.get<Role[]>(`/roles/${guildId}`)).data;
}

/** The same roles for members who may not manage them. */
export async function listPublicRoles(guildId: Id): Promise<Role[]> {
  return (await apiClient.get<Role[]>(`/roles/${guildId}/public`)).data;
}

export async function createRole(
  guildId: Id,
  payload: Pick<Role, "name" | "color">,
): Promise<Role> {
  return (await apiClient.post<Role>(`/roles/${guildId}`, payload)).data;
}

export async function updateRole(
  roleId: Id,
  payload: Partial<Omit<Role, "id" | "position">>,
): Promise<Role> {
  return (await apiClient.patch<Role>(`/roles/${roleId}`, payload)).data;
}

export async function deleteRole(roleId: Id): Promise<void> {
  await apiClient.delete(`/roles/${roleId}`);
}

export async function reorderRoles(
  guildId: Id,
  roles: { id: Id; position: number }[],
): Promise<void> {
  await apiClient.patch(`/roles/${guildId}/reorder`, { roles });
}

/** `memberId` is the member record's, here and below. */
export async function assignRole(roleId: Id, memberId: Id): Promise<void> {
  await apiClient.post(`/roles/${roleId}/assign/${memberId}`);
}

export async function unassignRole(roleId: Id, memberId: Id): Promise<void> {
  await apiClient.delete(`/roles/${roleId}/unassign/${memberId}`);
}
