/*
 * Shows the name, colour and two switches of the selected role, with the button that deletes it.
 * The fields read the working copy from `useSelectedRole` and hand every edit to the role editor's
 * `change`, so what was typed lives in that store and not in this component. The record itself
 * fills in where the copy has no name or no whole colour. Deleting goes past the editor, straight
 * to the role list.
 */
import { Trash2 } from "lucide-react";
import { useStore } from "zustand";
import { EVERYONE } from "../../core/guilds/roleRank";
import { TextField } from "../../ui/forms/TextField";
import { leaveFocusAround } from "../../ui/leaveFocusAround";
import { pressOnce } from "../../ui/pressOnce";
import { SwitchRow } from "../../ui/Switch";
import { ColorField } from "../ColorField";
import { PERMISSION_COUNT } from "../permissionCatalogue";
import { RightsNote } from "../RightsNote";
import { PutBackButton } from "../PutBackButton";
import { RoleDot } from "../RoleDot";
import { useServerSettings } from "../serverSettings";
import { wholeColor } from "../wholeColor";
import { useSelectedRole } from "./useSelectedRole";
import { normalizeHex } from "./workingCopy";

/** Name and look of the selected role, and its end. */
export function SelectedRoleSummary() {
  const settings = useServerSettings();
  // `takeUp` in the editor moves a waiting name into the edits when the role is selected, unless
  // the role was renamed meanwhile. An entry still in `kept` under this role is what brings up the
  // button to put it back.
  const { change, kept, putBack } = useStore(settings.roleEditor);
  const { remove } = useStore(settings.roles);
  const { role, copy, isLocked, hasChanges, isBusy } = useSelectedRole();
  // The selection can be empty before the list has come, or name a role that is gone. The hooks
  // stay above this return because React needs the same ones in the same order at each render.
  if (!role) {
    return (
      <section className="panel settings-card" tabIndex={-1}>
        <p className="muted">Выберите роль слева, чтобы редактировать права.</p>
      </section>
    );
  }
  // The count goes through a Set so that a permission listed twice counts once. The delete button
  // is disabled for the role named `EVERYONE`, which `remove` would pass over without a word.
  return (
    <section
      className="panel settings-card server-role-summary"
      aria-label={role.name}
      tabIndex={-1}
    >
      <header className="server-role-head">
        <RoleDot color={wholeColor(copy.color) ?? role.color} />
        <div className="grow">
          <h3 className="truncate">{copy.name || role.name}</h3>
          <p className="caption tabular">
            Прав включено: {new Set(copy.permissions).size} / {PERMISSION_COUNT}
          </p>
        </div>
        {hasChanges && <span className="server-pill">Есть изменения</span>}
      </header>
      {isLocked && <RightsNote>Недостаточно прав для изменения роли.</RightsNote>}
      <TextField
        label="Название роли"
        name="roleName"
        autoComplete="off"
        disabled={isLocked}
        value={copy.name}
        onText={(name) => change({ name })}
      />
      {kept[role.id] && !isLocked && <PutBackButton onPress={putBack} />}
      <ColorField
        label="Цвет роли"
        name="roleColor"
        value={copy.color}
        fallback={role.color}
        disabled={isLocked}
        fit={normalizeHex}
        onPick={(color) => change({ color })}
        onText={(color) => change({ color })}
      />
      <div>
        <SwitchRow
          label="Показывать отдельно"
          isOn={copy.hoist}
          disabled={isLocked}
          onSwitch={(hoist) => change({ hoist })}
        />
        <SwitchRow
          label="Можно упомянуть"
          isOn={copy.mentionable}
          disabled={isLocked}
          onSwitch={(mentionable) => change({ mentionable })}
        />
      </div>
      <button
        ref={leaveFocusAround}
        type="button"
        className="btn-ghost server-danger"
        disabled={isLocked || role.name === EVERYONE}
        {...pressOnce(() => void remove(role), isBusy)}
      >
        <Trash2 aria-hidden size={18} strokeWidth={1.75} />
        Удалить роль
      </button>
    </section>
  );
}
