/*
 * Lists the permissions of the selected role with a search, a filter and a switch for each. The
 * query, the filter and the closed groups live in the roleEditor store, while the role and its
 * working copy come through useSelectedRole. The list is narrowed by findPermissions, and each
 * resulting group draws itself and reads the store on its own. A switch changes the working copy;
 * saving is left to RoleActions.
 */
import { ChevronDown } from "lucide-react";
import { useDeferredValue, useId } from "react";
import { useStore } from "zustand";
import { SearchField } from "../../ui/SearchField";
import { SwitchRow } from "../../ui/Switch";
import { Tabs } from "../../ui/Tabs";
import { useServerSettings } from "../serverSettings";
import { useSelectedRole } from "./useSelectedRole";
import { findPermissions } from "./workingCopy";
import type { ShownPermissions } from "./workingCopy";

/**
 * Declared as constant so that the keys keep their literal types, which the filter in the store is
 * set from.
 */
const FILTERS = [
  { key: "all", label: "Все" },
  { key: "enabled", label: "Включенные" },
  { key: "disabled", label: "Выключенные" },
] as const;

/** What the selected role may do. */
export function PermissionList() {
  const { roleEditor } = useServerSettings();
  // The field shows this query at once, while the list below is worked out from a deferred copy of
  // it and may lag a moment behind.
  const { query, filter } = useStore(roleEditor);
  const { role, copy } = useSelectedRole();
  // Typing never waits for the list.
  const groups = findPermissions(new Set(copy.permissions), useDeferredValue(query), filter);
  return (
    <div className="server-permissions">
      <div className="server-permission-search">
        <SearchField
          label="Найти право..."
          value={query}
          disabled={!role}
          onSearch={(text) => roleEditor.setState({ query: text })}
        />
        <Tabs
          label="Какие права показать"
          tabs={FILTERS}
          active={filter}
          disabled={!role}
          onChoose={(chosen) => roleEditor.setState({ filter: chosen })}
        />
      </div>
      {groups.length === 0 && <p className="panel list-state">Ничего не найдено.</p>}
      {groups.map((group) => (
        <PermissionGroup key={group.title} {...group} />
      ))}
    </div>
  );
}

function PermissionGroup({ title, enabledCount, totalCount, items }: ShownPermissions) {
  // Ties the heading to the list it opens. Several groups are on the page together, so each needs
  // an id of its own.
  const id = useId();
  const { closedGroups, toggleGroup, togglePermission } = useStore(useServerSettings().roleEditor);
  // A locked role has its switches disabled, but its groups can still be opened and closed to read
  // them.
  const { copy, isLocked } = useSelectedRole();
  // The store remembers what is closed, so a group that nobody has touched starts open.
  const isOpen = !closedGroups.has(title);
  return (
    <section className="panel server-permission-group">
      <h3>
        <button
          type="button"
          className="server-permission-head"
          aria-expanded={isOpen}
          aria-controls={id}
          onClick={() => toggleGroup(title)}
        >
          <span className="grow">{title}</span>
          <span className="caption tabular">
            Включено {enabledCount} / {totalCount}
          </span>
          <ChevronDown aria-hidden size={18} strokeWidth={1.75} />
        </button>
      </h3>
      {isOpen && (
        <div id={id}>
          {items.map(({ key, label, description }) => (
            <SwitchRow
              key={key}
              label={label}
              note={description}
              isOn={copy.permissions.includes(key)}
              disabled={isLocked}
              onSwitch={() => togglePermission(key)}
            />
          ))}
        </div>
      )}
    </section>
  );
}
