import { ArrowLeft } from "lucide-react";
import { useRef, useState } from "react";
import { useStore } from "zustand";
import type { Id } from "../../core/records";
import { PHONE_LAYOUT, useMediaQuery } from "../../ui/useMediaQuery";
import { RightsNote } from "../RightsNote";
import { useRights, useServerSettings } from "../serverSettings";
import { PermissionList } from "./PermissionList";
import { selectedRoleOf } from "./roleEditor";
import { RoleListCard } from "./RoleListCard";
import { SelectedRoleSummary } from "./SelectedRoleSummary";
import "./roles.css";

/** The guild's roles, and one of them open to be changed. On a phone one of the two shows at a time. */
export function RolesTab() {
  const tabRef = useRef<HTMLDivElement>(null);
  const isPhone = useMediaQuery(PHONE_LAYOUT);
  const selectedId = useStore(useServerSettings().roles, selectedRoleOf)?.id;
  const [openId, setOpenId] = useState<Id | null>(null);
  // A deleted role leads back to the list, and not on to the next one.
  const isRoleOpen = openId !== null && openId === selectedId;
  if (!useRights((rights) => rights.canManageRoles)) {
    return <RightsNote>У вас нет прав на управление ролями этого сервера.</RightsNote>;
  }
  function show(roleId: Id | null): void {
    setOpenId(roleId);
    if (isPhone) tabRef.current?.scrollIntoView({ block: "start" });
  }
  return (
    <div
      ref={tabRef}
      className={`server-columns server-roles ${isRoleOpen ? "shows-role" : "shows-list"}`}
    >
      <RoleListCard onOpen={show} />
      <div className="server-role-open">
        <button
          type="button"
          className="btn-ghost btn-small server-roles-back"
          onClick={() => show(null)}
        >
          <ArrowLeft aria-hidden size={18} strokeWidth={1.75} />
          К списку
        </button>
        <SelectedRoleSummary />
        <PermissionList />
      </div>
    </div>
  );
}
