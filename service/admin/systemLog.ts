/*
 * Collects log entries in one table that holds a limited number of them. Clients send reports
 * without signing in, so their size is checked twice, field by field and as a whole; other code
 * writes through the exported function. Staff filter the entries and get the newest matches with
 * their total.
 */
import { z } from "zod";
import type { Id, Time } from "../../src/core/records";
import type { Api } from "../kernel/api";
import { isWrittenWithin } from "../kernel/inputs";
import { refuse } from "../kernel/refusal";
import type { Service } from "../kernel/service";
import { isoNow } from "../kernel/time";
import { defineTable } from "../kernel/world";
import { limitOf } from "../messages/pages";

/**
 * Counted in entries, whatever their level or source.
 */
const KEPT = 1000;
/** In bytes. Anybody may write here without an account, and all of it is kept with the world. */
const LONGEST_REPORT = 15_000;

interface LogEntry {
  id: Id;
  level: "error" | "warn" | "info";
  source: string;
  message: string;
  context: unknown;
  createdAt: Time;
}

const systemLog = defineTable<LogEntry>("systemLog");

/** Clients report their troubles, and staff read of them. */
export const systemLogSection = {
  endpoints({ open, staff }: Api): void {
    // Cuts a text that is too long instead of refusing it: of a message of 2500 characters the
    // first 2000 are kept. Meta has no such cut, and too large a one fails the whole report.
    const text = (longest: number) => z.string().transform((value) => value.slice(0, longest));
    const report = {
      level: z.enum(["info", "warn", "error"]),
      source: text(100),
      type: text(100),
      message: text(2000),
      stack: text(4000).optional(),
      meta: z
        .record(z.string(), z.unknown())
        .refine((meta) => isWrittenWithin(4000, meta))
        .optional(),
      url: text(2000),
      userAgent: text(500),
    };
    open.post("/telemetry/client", report, ({ service, body }) => {
      // The limits of the fields do not suffice together. The texts alone may hold 100 + 100 +
      // 2000 + 4000 + 2000 + 500 = 8700 characters, which at two bytes each make 17,400.
      if (!isWrittenWithin(LONGEST_REPORT, body)) throw refuse.input();
      // What is left over, such as type, stack, meta and url, becomes the context.
      const { level, source, message, ...context } = body;
      writeLog(service, { level, source, message, context });
    });

    staff.get("/admin/system-logs", (call) => {
      const [level, source, search] = ["level", "source", "search"].map(call.query);
      // The level has to match exactly, source and message in part and in either case. A filter
      // that is not given lets everything through.
      const isMeant = (entry: LogEntry): boolean =>
        (!level || entry.level === level) &&
        holds(entry.source, source) &&
        holds(entry.message, search);
      const all = systemLog(call.service).filter(isMeant);
      // The total counts all matches, including those beyond the limit.
      return { items: all.toReversed().slice(0, limitOf(call, 100)), total: all.length };
    });
  },
};

/**
 * Trims after each insertion, so the 1001st entry pushes out the oldest.
 */
export function writeLog(service: Service, entry: Omit<LogEntry, "id" | "createdAt">): void {
  systemLog(service).insert({ ...entry, createdAt: isoNow(service) });
  systemLog(service).keepNewest(KEPT);
}

/**
 * Without a wanted text the default is empty, and an empty text is contained in any other.
 */
function holds(text: string, wanted = ""): boolean {
  return text.toLowerCase().includes(wanted.toLowerCase());
}
