/*
 * Keeps a log of limited length and lets clients write to it without signing in. A report is cut
 * to size or refused by its schema, then split into the entry's own fields and a `context` with
 * the rest, and `logEvent` stores it and drops an old one.
 */
import { z } from "zod";
import type { Id, Time } from "../../src/core/records";
import type { Api } from "../kernel/api";
import type { Service } from "../kernel/service";
import { isoNow } from "../kernel/time";
import { defineTable } from "../kernel/world";

const KEPT = 2000;

interface LogEntry {
  id: Id;
  level: "error" | "warn" | "info";
  source: string;
  message: string;
  context: unknown;
  createdAt: Time;
}

/** What staff read of the clients' troubles. */
export const systemLog = defineTable<LogEntry>("systemLog");

export function logEvent(service: Service, entry: Omit<LogEntry, "id" | "createdAt">): void {
  const table = systemLog(service.world);
  const { id } = table.insert({ ...entry, createdAt: isoNow(service) });
  // Each new entry pushes out the one 2000 ids before it: entry 2001 removes entry 1. This counts
  // on ids that rise by one.
  table.delete(id - KEPT);
}

export const telemetry = {
  endpoints({ open }: Api): void {
    // Too long a text is cut, not refused, so the report still arrives; only an oversized `meta`
    // is turned down.
    const text = (longest: number) => z.string().transform((value) => value.slice(0, longest));
    const report = {
      level: z.enum(["info", "warn", "error"]),
      source: text(100),
      type: text(100),
      message: text(2000),
      stack: text(10_000).optional(),
      meta: z
        .record(z.string(), z.unknown())
        .refine((meta) => JSON.stringify(meta).length <= 20_000)
        .optional(),
      url: text(2000),
      userAgent: text(500),
    };
    open.post("/telemetry/client", report, ({ service, body }) => {
      const { level, source, message, ...context } = body;
      logEvent(service, { level, source, message, context });
    });
  },
};
