/*
 * Edits what one role may do in the chosen channel or category. The roles come from the settings,
 * the chosen role's id from the access editor and the three-way states from the sheet. A press on
 * a row goes to the sheet's decide, which changes the states that the rows draw or first puts up a
 * question that is answered here. Rights count in two stages: managing channels and roles opens
 * the panel, and each role is then checked for itself.
 */
import { Check, TriangleAlert, X } from "lucide-react";
import { useStore } from "zustand";
import type { StoreApi } from "zustand";
import { EVERYONE } from "../../core/guilds/roleRank";
import type { Role } from "../../core/records";
import { OwnSightQuestion } from "../../guild/OwnSightQuestion";
import { ChoiceField } from "../../ui/forms/ChoiceField";
import { ListState } from "../../ui/states/ListState";
import { useMediaQuery } from "../../ui/useMediaQuery";
import { ChoiceList } from "../ChoiceList";
import { ACCESS_PERMISSION_GROUPS } from "../permissionCatalogue";
import type { AccessPermission } from "../permissionCatalogue";
import { mayOverrideRole } from "../rights";
import { RoleDot } from "../RoleDot";
import { valuesOf } from "../roles/workingCopy";
import { useRights, useServerSettings } from "../serverSettings";
import { openRoleOf } from "./accessEditor";
import type { AccessItem } from "./accessItem";
import { NARROW_LAYOUT, typeLabelOf } from "./AccessItemList";
import type { OverrideSheet } from "./overrideSheet";

interface Props {
  item: AccessItem;
  sheet: StoreApi<OverrideSheet>;
}

const NO_ROLE = "Выберите роль для редактирования прав.";

/** One role at a time, and what it may do in the open channel or category. */
export function RoleAccess({ item, sheet }: Props) {
  const settings = useServerSettings();
  const { roles, loading: rolesLoading, error: rolesError, load } = useStore(settings.roles);
  // Undefined after the chosen role was deleted: the panel then asks for a choice instead of
  // moving on to another role.
  const role = openRoleOf(
    roles,
    useStore(settings.access, ({ roleId }) => roleId),
  );
  const canManage = useRights((rights) => rights.canManageChannels);
  const canManageRoles = useRights((rights) => rights.canManageRoles);
  // The sheet has its own loading, error and load beside those of the roles. Each of the two
  // ListStates below gets one set, so a retry reads just what has failed.
  const {
    states,
    loading,
    error,
    question,
    load: loadStates,
    decide,
    closeQuestion,
  } = useStore(sheet);
  // Without the right to manage channels there is no word about roles here, as AccessTab has
  // already put a note above. The question stands outside both lists, so it stays while the roles
  // or the states are read again. A yes sends the very decision it holds to decide once more, now
  // with isSure.
  return (
    <>
      <header className="server-access-head">
        <div>
          <h4 className="truncate">{item.name}</h4>
          <p className="caption">{typeLabelOf(item)}</p>
        </div>
        {item.type === "category" && (
          <p className="server-access-warning">
            <TriangleAlert aria-hidden size={16} strokeWidth={1.75} />
            Права применяются ко всем каналам категории.
          </p>
        )}
      </header>
      <ListState
        forbidden={
          canManage && !canManageRoles && "У вас нет прав на управление ролями этого сервера."
        }
        loading={rolesLoading}
        error={rolesError}
        onRetry={() => void load()}
        isEmpty={canManage && roles.length === 0}
        empty={NO_ROLE}
      >
        {canManage && (
          <div className="server-access-editor">
            <RoleChoice roles={roles} role={role} />
            <ListState
              loading={loading}
              error={error}
              onRetry={() => void loadStates()}
              isEmpty={!role || states === null}
              empty={role ? null : NO_ROLE}
            >
              {role && <Permissions role={role} sheet={sheet} />}
            </ListState>
          </div>
        )}
      </ListState>
      {question && (
        <OwnSightQuestion
          name={item.name}
          isCategory={item.type === "category"}
          onConfirm={() => decide(question, { isSure: true })}
          onClose={closeQuestion}
        />
      )}
    </>
  );
}

/**
 * Shows the roles in the same two shapes as the items. A locked role can still be chosen and
 * looked at; it is the buttons of its permissions that are disabled.
 */
function RoleChoice({ roles, role }: { roles: readonly Role[]; role: Role | undefined }) {
  const { access } = useServerSettings();
  const rights = useRights((state) => state);
  const isNarrow = useMediaQuery(NARROW_LAYOUT);
  // The field works with strings, while ids are numbers: role 4 has the key "4" and comes back
  // through Number as 4.
  if (isNarrow) {
    return (
      <ChoiceField
        label="Роль"
        options={[
          ...(role ? [] : [{ key: "", label: "Выберите роль" }]),
          ...roles.map(({ id, name }) => ({ key: String(id), label: name })),
        ]}
        value={String(role?.id ?? "")}
        onChoose={(roleId) => access.setState({ roleId: Number(roleId) })}
      />
    );
  }
  return (
    <section className="server-access-roles">
      <h4 className="group-title">Роли</h4>
      <ChoiceList chosen={role?.id ?? null}>
        {roles.map((one) => (
          <li key={one.id}>
            <button
              type="button"
              className={`row ${one === role ? "is-active" : ""} ${mayOverrideRole(rights, one) ? "" : "is-locked"}`}
              aria-pressed={one === role}
              onClick={() => access.setState({ roleId: one.id })}
            >
              <RoleDot color={one.color} />
              <span className="row-title grow">{one.name}</span>
              {one.name === EVERYONE && <span className="server-pill">everyone</span>}
            </button>
          </li>
        ))}
      </ChoiceList>
    </section>
  );
}

function Permissions({ role, sheet }: { role: Role; sheet: StoreApi<OverrideSheet> }) {
  return (
    <div className="server-access-permissions">
      <div>
        <h4>
          Права роли: <b>{role.name}</b>
        </h4>
        <p className="caption">
          Выберите состояние для каждого права: запрет, наследование или разрешение.
        </p>
      </div>
      {ACCESS_PERMISSION_GROUPS.map(({ title, items }) => (
        <section key={title}>
          <h5 className="group-title">{title}</h5>
          {items.map((permission) => (
            <AccessPermissionRow key={permission.key} {...{ permission, role, sheet }} />
          ))}
        </section>
      ))}
    </div>
  );
}

/**
 * null is a state of its own: the permission is then neither allowed nor denied here, and what
 * holds elsewhere applies. The buttons compare with ===, so null and false don't light up
 * together.
 */
const CHOICES = [
  { state: false, kind: "deny", title: "Запрещено", sign: <X aria-hidden size={16} /> },
  { state: null, kind: "inherit", title: "Наследовать", sign: "/" },
  { state: true, kind: "allow", title: "Разрешено", sign: <Check aria-hidden size={16} /> },
] as const;

interface RowProps {
  permission: AccessPermission;
  role: Role;
  sheet: StoreApi<OverrideSheet>;
}

function AccessPermissionRow({ permission: { key, label }, role, sheet }: RowProps) {
  // Missing states, a role without overrides and a key without a decision all come to null, which
  // is inheriting. With || in place of ?? a false would turn into null as well, and a denied
  // permission would look inherited.
  const state = useStore(sheet, ({ states }) => states?.get(role.id)?.get(key) ?? null);
  const decide = useStore(sheet, (open) => open.decide);
  const canEdit = useRights((rights) => mayOverrideRole(rights, role));
  // The class follows the state as is-true, is-false or is-inherited.
  return (
    <div className="server-access-permission">
      <div className="grow">
        <p>{label}</p>
        <p className={`caption is-${state ?? "inherited"}`}>
          {accessLabelOf(state, valuesOf(role)[key])}
        </p>
      </div>
      <fieldset className="server-access-choices" aria-label={label}>
        {CHOICES.map((choice) => (
          <button
            key={choice.kind}
            type="button"
            className={`is-${choice.kind}`}
            title={`${label}: ${choice.title}`}
            aria-label={`${label}: ${choice.title}`}
            aria-pressed={state === choice.state}
            disabled={!canEdit}
            onClick={() => decide({ roleId: role.id, key, state: choice.state })}
          >
            {choice.sign}
          </button>
        ))}
      </fieldset>
    </div>
  );
}

/**
 * isInherited is what the role itself has, and counts only while the state is null. A role with
 * the permission shows "Наследует (разрешено)" for null, but "Запрещено" for false.
 */
function accessLabelOf(state: boolean | null, isInherited: boolean): string {
  if (state !== null) return state ? "Разрешено" : "Запрещено";
  return isInherited ? "Наследует (разрешено)" : "Наследует (запрещено)";
}
