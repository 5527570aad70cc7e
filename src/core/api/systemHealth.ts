import type { Id, MetricBucket, Time } from "../records";
import { apiClient } from "./apiClient";

export interface SystemLogEntry {
  id: Id;
  level: "error" | "warn" | "info";
  /** The part of the service that wrote the line. */
  source?: string | null;
  createdAt?: Time | null;
  message: string;
  /** Any details. */
  context?: unknown;
}

export interface LogFilters {
  level?: SystemLogEntry["level"];
  source?: string;
  search?: string;
  limit: number;
}

export interface SystemLogs {
  items: SystemLogEntry[];
  /** How many match; not all of them are sent. */
  total: number;
}

export async function getSystemLogs(filters: LogFilters): Promise<SystemLogs> {
  const { data } = await apiClient.get<Partial<SystemLogs> | null>("/admin/system-logs", {
    params: filters,
  });
  const items = data?.items ?? [];
  return { items, total: data?.total ?? items.length };
}

export type MetricBuckets = Readonly<Record<string, MetricBucket>>;

export interface MetricsSnapshot {
  ts?: Time | null;
  uptimeSec?: number | null;
  /** By endpoint. */
  http?: MetricBuckets | null;
  ws?: {
    /** By the event's name. */
    events?: MetricBuckets | null;
    /** Open ones, by gate. */
    connections?: Readonly<Record<string, number>> | null;
  } | null;
  /** The fields of the packet loss hold percentages. */
  voice?: Partial<Record<"rttMs" | "jitterMs" | "packetLossPct", MetricBucket | null>> | null;
}

/** `reset` begins a new window of measuring. */
export async function getMetrics(
  options: { reset?: boolean } = {},
): Promise<MetricsSnapshot | null> {
  const params = { reset: options.reset ? 1 : undefined };
  return (await apiClient.get<MetricsSnapshot | null>("/admin/metrics", { params })).data || null;
}
