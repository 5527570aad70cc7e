export type DevLogLevel = "debug" | "info" | "warn" | "error";

export interface DevLogEntry {
  /** Milliseconds since the epoch. */
  ts: number;
  level: DevLogLevel;
  scope: string;
  message: string;
  /** A cut-down copy of what the writer passed; missing when nothing was passed. */
  meta?: unknown;
}

/** Which entries get through. */
export interface DevLogSettings {
  enabled: boolean;
  levels: DevLogLevel[];
  /** Empty lets every scope through. */
  scopes: string[];
}
