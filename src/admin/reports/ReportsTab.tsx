import { useCallback, useMemo } from "react";
import type { MessageReport } from "../../core/records";
import { useSlice } from "../../core/useSlice";
import type { Choice } from "../../ui/forms/ChoiceField";
import { SettingsHeading } from "../../ui/settings/SettingsHeading";
import { useAdminPanel } from "../panel/adminPanelContext";
import { BareChoice } from "../panel/BareChoice";
import { CardList } from "../panel/CardList";
import { useOpening } from "../panel/useOpening";
import { ReportCard } from "./ReportCard";
import type { ReportFilter } from "./reportEdits";
import type { ReportsState } from "./reportsStore";

const FILTERS: readonly Choice<ReportFilter>[] = [
  { key: "open", label: "Открытые" },
  { key: "resolved", label: "Решённые" },
  { key: "rejected", label: "Отклонённые" },
  { key: "all", label: "Все" },
];

export function ReportsTab() {
  const store = useAdminPanel().reports;
  const { filter, reports } = useSlice(store, shown);
  const { load } = store.getState();
  useOpening(load);
  const list = useMemo(
    () => ({
      ...reports,
      items: reports.items.filter(({ status }) => filter === "all" || status === filter),
    }),
    [reports, filter],
  );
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
        empty={reports.items.length === 0 ? "Репортов пока нет." : "Репортов с таким статусом нет."}
        estimatedHeight={300}
        listKey={filter}
      />
    </>
  );
}

const shown = ({ filter, reports }: ReportsState) => ({ filter, reports });
