import type { SessionEvent } from "../voice/session/roomKind";
import type { DmCallStatus } from "./dmCallState";

/** The step of connecting that is under way. */
export type ConnectionStage =
  | "negotiating"
  | "rtc_connecting"
  | "ice_checking"
  | "dtls_connecting"
  | "reconnecting";

export const CONNECTION_STAGE_LABELS: Readonly<Record<ConnectionStage, string>> = {
  negotiating: "Ожидание подключения",
  rtc_connecting: "Подключение к RTC",
  ice_checking: "Аутентификация",
  dtls_connecting: "Аутентификация",
  reconnecting: "Связь нестабильна. Переподключаемся...",
};

interface StageFacts {
  readonly status: DmCallStatus;
  /** The last state of each transport. One that has nothing to carry stays new. */
  readonly send: string;
  readonly recv: string;
}

/** A running call says nothing of its connection, unless it is in danger. */
export function nextConnectionStage(
  current: ConnectionStage | null,
  event: SessionEvent,
  facts: StageFacts,
): ConnectionStage | null {
  const next = stageOf(event, facts);
  if (next === undefined) return current;
  if (facts.status !== "connected" || next === null || next === "reconnecting") return next;
  return current === "reconnecting" ? current : null;
}

/** Undefined where the event says nothing new. */
function stageOf(event: SessionEvent, facts: StageFacts): ConnectionStage | null | undefined {
  switch (event.type) {
    case "joined":
      return "rtc_connecting";
    case "transport":
      return stageOfTransport(event.state, facts);
    case "reconnecting":
      return "reconnecting";
    case "ready":
      return null;
    default:
      return undefined;
  }
}

function stageOfTransport(
  state: string,
  { send, recv }: StageFacts,
): ConnectionStage | null | undefined {
  switch (state) {
    case "new":
      return "rtc_connecting";
    case "connecting":
      return "ice_checking";
    case "connected":
      return [send, recv].every((one) => one === "connected" || one === "new")
        ? null
        : "dtls_connecting";
    case "failed":
    case "disconnected":
      return "reconnecting";
    default:
      return undefined;
  }
}
