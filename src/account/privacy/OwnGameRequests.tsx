/*
 * Lists the user's own game requests, each with its status and the details that are known. The
 * requests come from a reading in the settings, and ListState covers loading, failure and an empty
 * list.
 */
import type { CSSProperties } from "react";
import { formatExactTime } from "../../core/dates";
import type { GameRequest } from "../../core/records";
import { SettingsHeading } from "../../ui/settings/SettingsHeading";
import { ListState } from "../../ui/states/ListState";
import { useAccountSettings } from "../accountSettings";
import { useShownReading } from "../../ui/useShownReading";

/**
 * Keyed by plain string, so a status outside these three compiles and has to be handled where the
 * lookup is made.
 */
const GAME_REQUEST_STATUS_META: Readonly<Record<string, { label: string; color: string }>> = {
  pending: { label: "На модерации", color: "#f7d14b" },
  approved: { label: "Одобрено", color: "#57e39f" },
  rejected: { label: "Отклонено", color: "#ff6b6b" },
};
const UNKNOWN_COLOR = "#9aa3b2";

/** What became of the games that the user has asked for. */
export function OwnGameRequests() {
  const {
    value: requests,
    load,
    ...state
  } = useShownReading(useAccountSettings().gameRequests.requests);
  return (
    <section className="raised account-part">
      <SettingsHeading level={3} title="Мои заявки" />
      <ListState
        {...state}
        loadingLabel="Загрузка заявок..."
        onRetry={() => void load()}
        isEmpty={requests.length === 0}
        empty="Заявок пока нет."
      >
        <ul className="account-requests">
          {requests.map((request) => (
            <Request key={request.id} {...request} />
          ))}
        </ul>
      </ListState>
    </section>
  );
}

function Request(request: GameRequest) {
  const { status, requestedName, approvedName, approvedExe, createdAt } = request;
  // An unknown status shows under its own raw name in the neutral colour, and an empty one as a
  // dash.
  const { label, color } = GAME_REQUEST_STATUS_META[status] ?? {
    label: status || "—",
    color: UNKNOWN_COLOR,
  };
  // The order here is the order on the page, and a line with an empty text is left out. The list
  // has the same length and order each time, with gaps skipped at drawing, so an index stays with
  // its line and can serve as a key. An approved name Terraria with the file Terraria.exe reads
  // "Terraria (Terraria.exe)"; without an approved name the whole line is dropped, even if a file
  // is given.
  const lines = [
    ["Комментарий", request.note],
    ["Steam", request.requestedSteamUrl],
    ["Добавлено как", approvedName && approvedName + (approvedExe ? ` (${approvedExe})` : "")],
    ["Steam", request.approvedSteamUrl],
    ["Ответ модератора", request.moderatorNote],
    ["Отправлено", formatExactTime(createdAt)],
  ];
  return (
    <li>
      <p className="account-request-title">
        <b className="truncate grow">{requestedName || "Без названия"}</b>
        <span className="account-request-status" style={{ "--status": color } as CSSProperties}>
          {label}
        </span>
      </p>
      {lines.map(
        ([name, text], index) =>
          text && (
            // Two of the lines have the same name.
            // oxlint-disable-next-line react/no-array-index-key
            <p key={index} className="caption">
              {name}: {text}
            </p>
          ),
      )}
    </li>
  );
}
