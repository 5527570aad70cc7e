import { useCallback } from "react";
import type { GameRequestFilter } from "../../core/api/gameModeration";
import type { GameRequest } from "../../core/records";
import { useSlice } from "../../core/useSlice";
import { SettingsHeading } from "../../ui/settings/SettingsHeading";
import { ErrorText } from "../../ui/states/ErrorText";
import { useAdminPanel } from "../panel/adminPanelContext";
import { CardList } from "../panel/CardList";
import { Choice } from "../panel/Choice";
import { useOpening } from "../panel/useOpening";
import { GameRequestCard } from "./GameRequestCard";
import type { GameRequestsState } from "./gameRequestsStore";

const FILTERS: readonly (readonly [GameRequestFilter, string])[] = [
  ["pending", "На модерации"],
  ["approved", "Одобренные"],
  ["rejected", "Отклонённые"],
  ["all", "Все"],
];

export function GameRequestsTab() {
  const store = useAdminPanel().gameRequests;
  const { filter, requests, error } = useSlice(store, shown);
  const { load, setFilter } = store.getState();
  useOpening(load);
  const renderCard = useCallback(
    (request: GameRequest) => <GameRequestCard request={request} />,
    [],
  );

  return (
    <>
      <SettingsHeading
        title="Игровая активность · Модерация"
        note="Заявки на добавление игр"
        aside={<Choice label="Статус" options={FILTERS} chosen={filter} onChoose={setFilter} />}
      />
      <ErrorText>{error}</ErrorText>
      <CardList
        list={requests}
        renderCard={renderCard}
        onRetry={load}
        empty="Заявок пока нет."
        estimatedHeight={280}
        listKey={filter}
      />
    </>
  );
}

const shown = ({ filter, requests, error }: GameRequestsState) => ({ filter, requests, error });
