/*
 * Shows one request for a game: who asked, for what, its status, and the inputs with the
 * moderator's version. The inputs show the stored request overlaid with what was typed, and typing
 * goes to the requests store under the request's id. The two decision buttons pass the whole
 * request back to that store, which looks up the typed texts itself.
 */
import type { GameRequest } from "../../core/records";
import { useSlice } from "../../core/useSlice";
import { pressOnce } from "../../ui/pressOnce";
import { useAdminPanel } from "../panel/adminPanelContext";
import { personWithId } from "../panel/personWithId";
import { Facts } from "../panel/Facts";
import { WrittenText } from "../../messages/links/WrittenText";
import { shownFields } from "./requestFields";

/**
 * A status without an entry here is shown as it came.
 */
const STATUSES: Readonly<Record<string, string>> = {
  pending: "На модерации",
  approved: "Одобрено",
  rejected: "Отклонено",
};

/**
 * The last field is the moderator's own note; the `note` of the request is a different text, shown
 * among the facts above the inputs.
 */
const FIELDS = [
  ["name", "Название игры"],
  ["exe", "process.exe"],
  ["steamUrl", "Ссылка Steam"],
  ["note", "Комментарий модератора"],
] as const;

export function GameRequestCard({ request }: { request: GameRequest }) {
  const { gameRequests } = useAdminPanel();
  const { id, requestedName, requestedSteamUrl, note, approvedName, approvedExe } = request;
  // Undefined until something is typed for this request. Typing replaces the map but keeps the
  // other entries, so the other cards see the same value as before.
  const typed = useSlice(gameRequests, (state) => state.typed.get(id));
  const busy = useSlice(gameRequests, ({ running }) => running.has(id));
  const { type, approve, reject } = gameRequests.getState();
  const fields = shownFields(request, typed);
  // An empty status counts as pending, so such a request still gets its decision buttons.
  const status = request.status || "pending";
  const isPending = status === "pending";

  // The "Добавлено как" fact appears once the request is no longer pending: "Гавань" with
  // "harbour.exe" reads "Гавань (harbour.exe)", and a request without an approved name gets a
  // dash.
  return (
    <article className="panel admin-card">
      <h3>{`#${id} · ${requestedName || "Без названия"}`}</h3>
      <Facts
        facts={[
          ["Пользователь", personWithId(request.user)],
          note && ["Комментарий", <WrittenText key="note" text={note} />],
          requestedSteamUrl && ["Steam", <WrittenText key="steam" text={requestedSteamUrl} />],
          ["Статус", <b key="status">{STATUSES[status] ?? status}</b>],
          !isPending && [
            "Добавлено как",
            `${approvedName || "—"}${approvedExe ? ` (${approvedExe})` : ""}`,
          ],
        ]}
      />
      <div className="admin-fields">
        {FIELDS.map(([name, label]) => (
          <input
            key={name}
            placeholder={label}
            aria-label={label}
            value={fields[name]}
            onChange={({ target }) => type(id, { [name]: target.value })}
          />
        ))}
      </div>
      {isPending && (
        <div className="admin-line">
          <button
            type="button"
            className="btn btn-small"
            {...pressOnce(() => void approve(request), busy)}
          >
            Одобрить
          </button>
          <button
            type="button"
            className="btn-danger btn-small"
            {...pressOnce(() => void reject(request), busy)}
            aria-busy={false}
          >
            Отклонить
          </button>
        </div>
      )}
    </article>
  );
}
