/*
 * Shows the service's metrics and keeps them fresh while the tab is mounted. Mounting starts the
 * polling in the metrics store, and each snapshot that arrives is drawn again from the top. The
 * heading stays in place whatever the state of the reading, while the figures below go through
 * `ListState`. Parts of a snapshot may be missing, so the figures are read with fallbacks down to
 * a dash or an empty text.
 */
import { useEffect } from "react";
import { useStore } from "zustand";
import type { MetricsSnapshot } from "../../core/api/systemHealth";
import { formatExactTime } from "../../core/dates";
import { pressOnce } from "../../ui/pressOnce";
import { SettingsCard } from "../../ui/settings/SettingsCard";
import { SettingsHeading } from "../../ui/settings/SettingsHeading";
import { ListState } from "../../ui/states/ListState";
import { useAdminPanel } from "../panel/adminPanelContext";
import { formatMetricCount, formatMetricMs, formatMetricPct, formatUptime } from "./metricFormats";
import { MetricTable } from "./MetricTable";
import "./system.css";

export function MetricsTab() {
  const { metrics, busy, error, load, reset, start } = useStore(useAdminPanel().metrics);
  // `start` reads at once and returns the function that stops the polling. The arrow passes it on
  // as the effect's cleanup, and without that the polling would outlive the tab.
  useEffect(() => start(), [start]);
  // Both buttons share one `busy` flag, so a reading under way marks a reset as busy too.
  // `metrics` is null until the first reply, hence the dash in the note and the guard around the
  // figures.
  return (
    <div className="admin-scroll">
      <SettingsHeading
        title="Метрики"
        note={`Обновлено: ${timeOf(metrics)} · Аптайм: ${formatUptime(metrics?.uptimeSec)}`}
        aside={
          <div className="admin-line">
            <button
              type="button"
              className="btn-ghost btn-small"
              {...pressOnce(() => void load(), busy)}
            >
              Обновить
            </button>
            <button
              type="button"
              className="btn-ghost btn-small"
              {...pressOnce(() => void reset(), busy)}
              aria-busy={false}
            >
              Сбросить окно
            </button>
          </div>
        }
      />
      <ListState
        loading={busy}
        loadingLabel="Загрузка метрик..."
        error={error}
        onRetry={load}
        isEmpty={!metrics}
        empty="Нет данных метрик."
      >
        {metrics && <Figures metrics={metrics} />}
      </ListState>
    </div>
  );
}

function Figures({ metrics }: { metrics: MetricsSnapshot }) {
  const { http, ws, voice } = metrics;
  // Busiest first: { a: 2, b: 5 } becomes b, then a. `Object.entries` makes a new array, so the
  // snapshot in the store keeps its order.
  const connections = Object.entries(ws?.connections ?? {}).toSorted(([, a], [, b]) => b - a);
  // Packet loss is read from a field called `p95Ms` like the two times above it, but it is printed
  // as a percentage.
  return (
    <>
      <div className="admin-columns is-three">
        <Summary title="HTTP" unit="Эндпоинтов" of={http} />
        <Summary title="WS события" unit="Типов" of={ws?.events} />
        <Summary title="WS соединения" unit="Гейтов" of={ws?.connections} />
      </div>
      <div className="admin-columns">
        <SettingsCard title="Соединения WebSocket">
          {connections.length > 0 ? (
            <Lines lines={connections.map(([gate, count]) => [gate, formatMetricCount(count)])} />
          ) : (
            <p className="caption">Нет активных соединений.</p>
          )}
        </SettingsCard>
        <SettingsCard title="Голосовые метрики">
          <Lines
            lines={[
              ["RTT (p95)", formatMetricMs(voice?.rttMs?.p95Ms)],
              ["Jitter (p95)", formatMetricMs(voice?.jitterMs?.p95Ms)],
              ["Потери (p95)", formatMetricPct(voice?.packetLossPct?.p95Ms)],
            ]}
          />
        </SettingsCard>
      </div>
      <MetricTable title="HTTP (топ по p95)" buckets={http} empty="Нет данных по HTTP." />
      <MetricTable title="WS события (топ по p95)" buckets={ws?.events} empty="Нет данных по WS." />
    </>
  );
}

interface SummaryProps {
  title: string;
  unit: string;
  of: object | null | undefined;
}

function Summary({ title, unit, of }: SummaryProps) {
  // Counts the keys and does not add up their values: { a: 2, b: 5 } shows 2. A missing object
  // shows 0.
  return (
    <SettingsCard title={title}>
      <p>
        <span className="muted">{unit}:</span> <b>{Object.keys(of ?? {}).length}</b>
      </p>
    </SettingsCard>
  );
}

/**
 * The name doubles as the React key, so names must not repeat within one list.
 */
function Lines({ lines }: { lines: readonly (readonly [name: string, value: string])[] }) {
  return (
    <dl className="admin-figures">
      {lines.map(([name, value]) => (
        <div key={name}>
          <dt className="truncate">{name}</dt>
          <dd>{value}</dd>
        </div>
      ))}
    </dl>
  );
}

function timeOf(metrics: MetricsSnapshot | null): string {
  // `||` and not `??`, so that an empty text from the formatter turns into the dash as well.
  return formatExactTime(metrics?.ts) || "—";
}
