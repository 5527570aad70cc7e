import { useSlice } from "../../core/useSlice";
import { SearchField } from "../../ui/SearchField";
import { SettingsHeading } from "../../ui/settings/SettingsHeading";
import { useAdminPanel } from "../panel/adminPanelContext";
import { CardList } from "../panel/CardList";
import { Choice } from "../panel/Choice";
import { useOpening } from "../panel/useOpening";
import { renderLog } from "./LogCard";
import type { LogsState } from "./logsStore";
import "./system.css";

const LEVELS = [
  ["all", "Все уровни"],
  ["error", "Ошибка"],
  ["warn", "Предупреждение"],
  ["info", "Инфо"],
] as const;
const LIMITS = [
  ["50", "50"],
  ["100", "100"],
  ["200", "200"],
] as const;

export function LogsTab() {
  const store = useAdminPanel().logs;
  const { choose, load, ...shown } = useSlice<LogsState>(store);
  useOpening(load);
  return (
    <>
      <SettingsHeading title="Системные логи" aside={`Всего: ${shown.total}`} />
      <div className="admin-line">
        <SearchField
          className="admin-line-field"
          label="Поиск"
          value={shown.search}
          onSearch={(search) => choose({ search })}
        />
        <input
          className="admin-line-field"
          placeholder="Источник"
          aria-label="Источник"
          value={shown.source}
          onChange={({ target }) => choose({ source: target.value })}
        />
        <Choice
          label="Уровень"
          options={LEVELS}
          chosen={shown.level}
          onChoose={(level) => choose({ level })}
        />
        <Choice
          label="Сколько строк"
          options={LIMITS}
          chosen={shown.limit}
          onChoose={(limit) => choose({ limit })}
        />
        <button
          type="button"
          className="btn-ghost"
          disabled={shown.busy}
          onClick={() => void load()}
        >
          Обновить
        </button>
      </div>
      <CardList
        list={shown}
        renderCard={renderLog}
        onRetry={load}
        empty="Логи не найдены."
        estimatedHeight={84}
      />
    </>
  );
}
