/*
 * Lists the guild's roles for choosing and moving, with a form for a new one below. All three
 * parts work on the roles store, and the rights decide which controls are enabled. Pressing a role
 * selects it in the store and also tells the parent, which decides what to show.
 */
import { useStore } from "zustand";
import type { Id, Role } from "../../core/records";
import { Form, SubmitButton } from "../../ui/forms/Form";
import { useForm } from "../../ui/forms/useForm";
import { SettingsCard } from "../../ui/settings/SettingsCard";
import { ListState } from "../../ui/states/ListState";
import { ChoiceList } from "../ChoiceList";
import { knownCount } from "../knownCount";
import { MoveButtons } from "../MoveButtons";
import { mayCreateRole, mayManageRole } from "../rights";
import { RoleDot } from "../RoleDot";
import { useRights, useServerSettings } from "../serverSettings";
import { mayMoveRole } from "./roleMoves";

interface Props {
  /** A role was pressed. */
  onOpen: (roleId: Id) => void;
}

/**
 * The form stands outside the list's state, so it is there also while the roles load, after a
 * failure and when there are none.
 */
export function RoleListCard({ onOpen }: Props) {
  const { roles, selectedId, loading, error, load } = useStore(useServerSettings().roles);
  return (
    <SettingsCard
      title="Роли"
      note={`Всего ролей: ${knownCount({ value: roles, loading, error })}`}
      aside="Активная роль"
      className="server-role-choice"
    >
      <ListState
        loading={loading}
        error={error}
        onRetry={() => void load()}
        isEmpty={roles.length === 0}
        empty="Роли не найдены."
      >
        <ChoiceList className="server-role-list" chosen={selectedId}>
          {roles.map((role) => (
            <RoleRow key={role.id} role={role} onOpen={onOpen} />
          ))}
        </ChoiceList>
      </ListState>
      <RoleCreation />
    </SettingsCard>
  );
}

function RoleRow({ role, onOpen }: Props & { role: Role }) {
  const { roles, selectedId, select, move } = useStore(useServerSettings().roles);
  // Taken whole, because the checks for managing and for moving a role need the rights object and
  // not a single flag.
  const rights = useRights((state) => state);
  const isSelected = role.id === selectedId;
  // The mark for a locked role is only a class: the row can still be pressed, so a role that the
  // user may not change can be looked at.
  return (
    <li className={`server-row ${mayManageRole(rights, role) ? "" : "is-locked"}`}>
      <button
        type="button"
        className={`row ${isSelected ? "is-active" : ""}`}
        aria-pressed={isSelected}
        onClick={() => {
          // RolesTab shows a role as open only if the opened id equals the selected one, so both
          // calls are needed. They run for an already selected role too, which is how it is opened
          // again after going back to the list.
          select(role.id);
          onOpen(role.id);
        }}
      >
        <RoleDot color={role.color} />
        <span className="row-title">{role.name}</span>
      </button>
      <MoveButtons
        name={role.name}
        canMoveUp={mayMoveRole(rights, roles, role, "up")}
        canMoveDown={mayMoveRole(rights, roles, role, "down")}
        onMove={(direction) => void move(role, direction)}
      />
    </li>
  );
}

function RoleCreation() {
  const settings = useServerSettings();
  const { form, field } = useForm(settings.roles);
  // Creation is followed under this name among the running steps, apart from the loading of the
  // list, so only the form turns busy.
  const isCreating = useStore(settings.steps, ({ running }) => running.has("new role"));
  // Needs the right to manage roles and a rank above 0, so someone who has the permission but no
  // role above position 0 sees the form disabled with the reason below it.
  const canCreate = useRights(mayCreateRole);
  // The button looks at the trimmed text, so a name of nothing but spaces cannot be sent with it.
  const { value, onText } = field("creatingName");
  return (
    <Form busy={isCreating} className="server-role-creation" onSubmit={form.create}>
      <h4>Создать роль</h4>
      <div className="server-inline-form">
        <input
          aria-label="Название роли"
          placeholder="Название роли"
          autoComplete="off"
          disabled={!canCreate}
          value={value}
          onChange={({ target }) => onText(target.value)}
        />
        <SubmitButton disabled={!canCreate || !value.trim()}>Создать</SubmitButton>
      </div>
      {!canCreate && <p className="caption">Недостаточно прав для создания новой роли.</p>}
    </Form>
  );
}
