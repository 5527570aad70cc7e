/*
 * Gathers one snapshot of the service for staff: request and event timings, open gateway
 * connections and voice quality. The numbers are collected elsewhere and only read here, unless
 * the caller asks for a reset.
 */
import type { MetricBucket } from "../../src/core/records";
import type { Api } from "../kernel/api";
import { bucketsOf, resetMetrics } from "../kernel/metrics";
import { isoNow } from "../kernel/time";
import { voiceOf } from "../voice/voice";

/**
 * Stands for a voice measurement that has no bucket yet, so that the answer has all three fields
 * from the start.
 */
const NOTHING: MetricBucket = { count: 0, errors: 0, slowCount: 0 };

/** How fast the service answers, and how well voice comes through. */
export const metrics = {
  endpoints({ staff }: Api): void {
    staff.get("/admin/metrics", ({ service, query }) => {
      // The reset comes before the reading, so the same answer already shows the cleared numbers.
      // Any text that is not empty triggers it.
      if (query("reset")) resetMetrics(service);
      const connections: Record<string, number> = { gateway: service.gateway.connectionCount };
      // Nodes that are not running, or run without http, get no entry instead of a zero.
      for (const { id, running } of voiceOf(service).nodes.all) {
        // One of the nodes is spoken to over the gateway itself.
        if (running?.http) connections[id] = running.gateway.connectionCount;
      }
      const {
        rttMs = NOTHING,
        jitterMs = NOTHING,
        packetLossPct = NOTHING,
      } = bucketsOf(service, "voice");
      return {
        ts: isoNow(service),
        uptimeSec: Math.floor(process.uptime()),
        http: bucketsOf(service, "http"),
        ws: { events: bucketsOf(service, "event"), connections },
        voice: { rttMs, jitterMs, packetLossPct },
      };
    });
  },
};
