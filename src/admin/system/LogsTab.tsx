/*
 * Shows the system logs with a line of filters above them. Each control passes just the field it
 * changes to the logs store, which keeps it and reads again, and the new reading comes back
 * through a second store nested in the first. This component holds no state of its own.
 */
import { useStore } from "zustand";
import { pressOnce } from "../../ui/pressOnce";
import { SearchField } from "../../ui/SearchField";
import { SettingsHeading } from "../../ui/settings/SettingsHeading";
import { useAdminPanel } from "../panel/adminPanelContext";
import { BareChoice } from "../panel/BareChoice";
import { CardList } from "../panel/CardList";
import { useOpening } from "../panel/useOpening";
import { renderLog } from "./LogCard";
import "./system.css";

/**
 * "all" is a choice for the screen only: the store leaves the level out of the request when it is
 * chosen.
 */
const LEVELS = [
  { key: "all", label: "Все уровни" },
  { key: "error", label: "Ошибка" },
  { key: "warn", label: "Предупреждение" },
  { key: "info", label: "Инфо" },
] as const;
const LIMITS = [
  { key: "50", label: "50" },
  { key: "100", label: "100" },
  { key: "200", label: "200" },
] as const;

export function LogsTab() {
  const store = useAdminPanel().logs;
  // Two subscriptions are needed: the outer store changes with the filters, while `found` is a
  // store itself and changes as a reading starts, ends or fails.
  const { found, choose, ...shown } = useStore(store);
  const { value, load, ...state } = useStore(found);
  useOpening(load);
  // The total is the one that came with the reply, so it can exceed the cards listed. `aria-busy`
  // has to stay after the spread, or a value from `pressOnce` would win.
  return (
    <>
      <SettingsHeading title="Системные логи" aside={`Всего: ${value.total}`} />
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
        <BareChoice
          label="Уровень"
          options={LEVELS}
          chosen={shown.level}
          onChoose={(level) => choose({ level })}
        />
        <BareChoice
          label="Сколько строк"
          options={LIMITS}
          chosen={shown.limit}
          onChoose={(limit) => choose({ limit })}
        />
        <button
          type="button"
          className="btn-ghost"
          {...pressOnce(() => void load(), state.loading)}
          // With each letter of a search it would make the line jump.
          aria-busy={false}
        >
          Обновить
        </button>
      </div>
      <CardList
        list={{ ...state, value: value.items }}
        renderCard={renderLog}
        onRetry={load}
        empty="Логи не найдены."
        estimatedHeight={84}
      />
    </>
  );
}
