/*
 * Lists the requests for games under a filter by status, with the last refusal above the list. The
 * filter and the error come from the requests store, while the list is a store of its own inside
 * it, with a subscription of its own. Opening the tab and retrying both go through the same
 * `load`, and choosing a filter starts a load too.
 */
import { useCallback } from "react";
import { useStore } from "zustand";
import type { GameRequestFilter } from "../../core/api/gameModeration";
import type { GameRequest } from "../../core/records";
import { useSlice } from "../../core/useSlice";
import type { Choice } from "../../ui/forms/ChoiceField";
import { SettingsHeading } from "../../ui/settings/SettingsHeading";
import { ErrorText } from "../../ui/states/ErrorText";
import { useAdminPanel } from "../panel/adminPanelContext";
import { BareChoice } from "../panel/BareChoice";
import { CardList } from "../panel/CardList";
import { useOpening } from "../panel/useOpening";
import { GameRequestCard } from "./GameRequestCard";
import type { GameRequestsState } from "./gameRequestsStore";

/**
 * The keys go into the store as the filter and from there into the request to the service.
 */
const FILTERS: readonly Choice<GameRequestFilter>[] = [
  { key: "pending", label: "На модерации" },
  { key: "approved", label: "Одобренные" },
  { key: "rejected", label: "Отклонённые" },
  { key: "all", label: "Все" },
];

export function GameRequestsTab() {
  const store = useAdminPanel().gameRequests;
  const { filter, error } = useSlice(store, shown);
  // Neither the inner store nor the actions are replaced after creation, so reading them once per
  // render is enough.
  const { requests, load, setFilter } = store.getState();
  useOpening(load);
  // It depends on nothing from the render, so the list gets the same function each time.
  const renderCard = useCallback(
    (request: GameRequest) => <GameRequestCard request={request} />,
    [],
  );

  return (
    <>
      <SettingsHeading
        title="Игровая активность · Модерация"
        note="Заявки на добавление игр"
        aside={<BareChoice label="Статус" options={FILTERS} chosen={filter} onChoose={setFilter} />}
      />
      <ErrorText>{error}</ErrorText>
      <CardList
        list={useStore(requests)}
        renderCard={renderCard}
        onRetry={load}
        empty="Заявок пока нет."
        estimatedHeight={280}
        listKey={filter}
      />
    </>
  );
}

/**
 * Standing below the component is fine, as it is first read when the component renders, after the
 * whole module has run.
 */
const shown = ({ filter, error }: GameRequestsState) => ({ filter, error });
