import type { Api } from "./kernel/api";
import type { Gateway } from "./kernel/gateway";
import type { Service } from "./kernel/service";

/** A section declares its endpoints, its gateway events, or both. */
export interface Section {
  endpoints?(api: Api): void;
  events?(gateway: Gateway, service: Service): void;
}

export const SECTIONS: Section[] = [];
