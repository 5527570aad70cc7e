/*
 * Shows the staff's search for users as a search field above a list of cards. Typed text goes to
 * searchFor, which keeps it as query and loads; the users come back through found, a store nested
 * in the first, so the tab subscribes to both.
 */
import { useCallback } from "react";
import { useStore } from "zustand";
import type { AdminUser } from "../../core/records";
import { SearchField } from "../../ui/SearchField";
import { SettingsHeading } from "../../ui/settings/SettingsHeading";
import { useAdminPanel } from "../panel/adminPanelContext";
import { CardList } from "../panel/CardList";
import { useOpening } from "../panel/useOpening";
import { UserCard } from "./UserCard";

export function UsersTab() {
  const store = useAdminPanel().users;
  const query = useStore(store, (users) => users.query);
  // Neither is ever replaced in the store's state, so reading them without a subscription is
  // enough.
  const { found, searchFor } = store.getState();
  useOpening(() => searchFor(query));
  const renderCard = useCallback((user: AdminUser) => <UserCard user={user} />, []);

  return (
    <>
      <SettingsHeading title="Пользователи" />
      <SearchField label="Поиск по имени или email" value={query} onSearch={searchFor} />
      <CardList
        list={useStore(found)}
        renderCard={renderCard}
        onRetry={() => searchFor(query)}
        empty={query.trim() ? "Ничего не найдено." : "Введите имя или email."}
        estimatedHeight={340}
      />
    </>
  );
}
