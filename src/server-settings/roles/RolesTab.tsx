import { RightsNote } from "../RightsNote";
import { useRights } from "../serverSettings";
import { PermissionList } from "./PermissionList";
import { RoleListCard } from "./RoleListCard";
import { SelectedRoleSummary } from "./SelectedRoleSummary";
import "./roles.css";

/** The guild's roles, and one of them open to be changed. */
export function RolesTab() {
  if (!useRights((rights) => rights.canManageRoles)) {
    return <RightsNote>У вас нет прав на управление ролями этого сервера.</RightsNote>;
  }
  return (
    <div className="server-columns server-roles">
      <div className="server-roles-side">
        <RoleListCard />
        <SelectedRoleSummary />
      </div>
      <PermissionList />
    </div>
  );
}
