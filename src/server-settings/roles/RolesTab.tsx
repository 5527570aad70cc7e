import { ArrowLeft } from "lucide-react";
import { useRef, useState } from "react";
import { PHONE_LAYOUT, useMediaQuery } from "../../ui/useMediaQuery";
import { RightsNote } from "../RightsNote";
import { useRights } from "../serverSettings";
import { PermissionList } from "./PermissionList";
import { RoleListCard } from "./RoleListCard";
import { SelectedRoleSummary } from "./SelectedRoleSummary";
import "./roles.css";

/** The guild's roles, and one of them open to be changed. On a phone one of the two shows at a time. */
export function RolesTab() {
  const tabRef = useRef<HTMLDivElement>(null);
  const isPhone = useMediaQuery(PHONE_LAYOUT);
  const [isRoleOpen, setRoleOpen] = useState(false);
  if (!useRights((rights) => rights.canManageRoles)) {
    return <RightsNote>У вас нет прав на управление ролями этого сервера.</RightsNote>;
  }
  function show(opensRole: boolean): void {
    setRoleOpen(opensRole);
    if (isPhone) tabRef.current?.scrollIntoView({ block: "start" });
  }
  return (
    <div
      ref={tabRef}
      className={`server-columns server-roles ${isRoleOpen ? "shows-role" : "shows-list"}`}
    >
      <div className="server-roles-side">
        <button
          type="button"
          className="btn-ghost btn-small server-roles-back"
          onClick={() => show(false)}
        >
          <ArrowLeft aria-hidden size={18} strokeWidth={1.75} />
          К списку
        </button>
        <RoleListCard onOpen={() => show(true)} />
        <SelectedRoleSummary />
      </div>
      <PermissionList />
    </div>
  );
}
