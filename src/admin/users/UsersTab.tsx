import { useCallback } from "react";
import type { AdminUser } from "../../core/records";
import { useSlice } from "../../core/useSlice";
import { SearchField } from "../../ui/SearchField";
import { SettingsHeading } from "../../ui/settings/SettingsHeading";
import { useAdminPanel } from "../panel/adminPanelContext";
import { CardList } from "../panel/CardList";
import { useOpening } from "../panel/useOpening";
import { UserCard } from "./UserCard";
import type { UsersState } from "./usersStore";

export function UsersTab() {
  const store = useAdminPanel().users;
  const { query, found } = useSlice(store, shown);
  const { searchFor } = store.getState();
  useOpening(() => searchFor(query));
  const renderCard = useCallback((user: AdminUser) => <UserCard user={user} />, []);

  return (
    <>
      <SettingsHeading title="Пользователи" />
      <SearchField label="Поиск по имени или email" value={query} onSearch={searchFor} />
      <CardList
        list={found}
        renderCard={renderCard}
        onRetry={() => searchFor(query)}
        empty={query.trim() ? "Ничего не найдено." : "Введите имя или email."}
        estimatedHeight={340}
      />
    </>
  );
}

const shown = ({ query, found }: UsersState) => ({ query, found });
