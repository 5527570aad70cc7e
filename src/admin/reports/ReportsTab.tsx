/*
 * Lists the reports under a heading with a filter by status. The store holds both the chosen
 * filter and a second store with the reading; the tab subscribes to each and joins them into the
 * list that `CardList` draws. Filtering happens here, so another choice asks the service for
 * nothing.
 */
import { useCallback, useMemo } from "react";
import { useStore } from "zustand";
import type { MessageReport } from "../../core/records";
import type { Choice } from "../../ui/forms/ChoiceField";
import { SettingsHeading } from "../../ui/settings/SettingsHeading";
import { useAdminPanel } from "../panel/adminPanelContext";
import { BareChoice } from "../panel/BareChoice";
import { CardList } from "../panel/CardList";
import { useOpening } from "../panel/useOpening";
import { ReportCard } from "./ReportCard";
import type { ReportFilter } from "./reportEdits";

const FILTERS: readonly Choice<ReportFilter>[] = [
  { key: "open", label: "Открытые" },
  { key: "resolved", label: "Решённые" },
  { key: "rejected", label: "Отклонённые" },
  { key: "all", label: "Все" },
];

export function ReportsTab() {
  const store = useAdminPanel().reports;
  const filter = useStore(store, (state) => state.filter);
  const { load } = store.getState();
  // The reading is a store inside the state, so it needs a subscription of its own.
  const reports = useStore(store.getState().reports);
  useOpening(load);
  // Keeps `loading` and `error` of the reading and replaces just `value`. It compares the status
  // of the report, not of an edit: with the filter "open", a card whose new status is still on its
  // way stays in the list.
  const list = useMemo(
    () => ({
      ...reports,
      value: reports.value.filter(({ status }) => filter === "all" || status === filter),
    }),
    [reports, filter],
  );
  // Needs no dependencies, as a card takes its edits from the store. A stable function keeps the
  // list from drawing its cards again at each render.
  const renderCard = useCallback((report: MessageReport) => <ReportCard report={report} />, []);

  return (
    <>
      <SettingsHeading
        title="Репорты"
        aside={
          <div className="admin-filter">
            Фильтр
            <BareChoice
              label="Фильтр"
              options={FILTERS}
              chosen={filter}
              onChoose={(chosen) => store.setState({ filter: chosen })}
            />
          </div>
        }
      />
      <CardList
        list={list}
        renderCard={renderCard}
        onRetry={load}
        empty={reports.value.length === 0 ? "Репортов пока нет." : "Репортов с таким статусом нет."}
        estimatedHeight={300}
        listKey={filter}
      />
    </>
  );
}
