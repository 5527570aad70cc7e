/*
 * Shows one report with its people, the message, and the fields in which staff settle it. What is
 * shown comes from two places: the report as it was last read, and the edit that the store holds
 * under its id, which `verdictOf` lays over it. Typing and choosing go to the store's `edit`, and
 * a ban button calls `resolveAndBan`; the result comes back through the store, as the card keeps
 * no state of its own.
 */
import { formatDisplayName } from "../../core/people/userTag";
import type { MessageReport } from "../../core/records";
import { useSlice } from "../../core/useSlice";
import { pressOnce } from "../../ui/pressOnce";
import { ErrorText } from "../../ui/states/ErrorText";
import { useAdminPanel } from "../panel/adminPanelContext";
import { BareChoice } from "../panel/BareChoice";
import { Facts } from "../panel/Facts";
import { WrittenText } from "../../messages/links/WrittenText";
import { verdictOf } from "./reportEdits";

const STATUSES = [
  { key: "open", label: "Открыт" },
  { key: "resolved", label: "Решён" },
  { key: "rejected", label: "Отклонён" },
] as const;

/**
 * Durations in hours, as text: "24" is one day and "168" is 7 × 24. "permanent" stands in the same
 * place for a ban without an end.
 */
const BANS = [
  ["24", "Бан 1 день"],
  ["168", "Бан 7 дней"],
  ["permanent", "Бан навсегда"],
] as const;

export function ReportCard({ report }: { report: MessageReport }) {
  const { reports } = useAdminPanel();
  // Undefined while nothing was changed on this card, which is why the fields below read it with
  // `?.`.
  const edit = useSlice(reports, ({ edits }) => edits.get(report.id));
  // Actions are read without a subscription. `edit` gets another name here because the card's own
  // edit already has it.
  const { edit: change, resolveAndBan } = reports.getState();
  // An edited value wins over the stored one. The ban buttons look at `report.status` instead, so
  // choosing another status doesn't take them away before the report itself has changed.
  const { status, note } = verdictOf(report, edit);
  const { reporter, target, message, description } = report;
  return (
    <article className="panel admin-card">
      <h3>{`#${report.id} · ${report.reason}`}</h3>
      <Facts
        facts={[
          ["От", personWithAddress(reporter)],
          ["На", personWithAddress(target)],
          description && ["Описание", <WrittenText key="description" text={description} />],
        ]}
      />
      {message && (
        <blockquote className="admin-quote">
          <span className="muted">Сообщение:</span> <b>{formatDisplayName(message.user)}</b>:{" "}
          {message.content ? <WrittenText text={message.content} /> : "(пусто)"}
        </blockquote>
      )}
      <div className="admin-fields">
        <textarea
          rows={2}
          placeholder="Заметка модератора"
          aria-label="Заметка модератора"
          value={note ?? ""}
          onChange={({ target: field }) => change(report, { note: field.value })}
        />
        <input
          placeholder="Причина блокировки"
          aria-label="Причина блокировки"
          value={edit?.blockReason ?? ""}
          onChange={({ target: field }) => change(report, { blockReason: field.value })}
        />
      </div>
      <ErrorText>{edit?.problem}</ErrorText>
      <div className="admin-line">
        <BareChoice
          label="Статус"
          options={STATUSES}
          chosen={status}
          onChoose={(chosen) => change(report, { status: chosen })}
        />
        {report.status === "open" &&
          BANS.map(([duration, label]) => (
            <button
              key={duration}
              type="button"
              className="btn-danger btn-small"
              {...pressOnce(() => void resolveAndBan(report, duration), edit?.isBanning)}
              aria-busy={false}
            >
              {label}
            </button>
          ))}
      </div>
    </article>
  );
}

/**
 * An empty address gives "—" just as a missing one or a missing person does.
 */
function personWithAddress(person: MessageReport["reporter"] | null | undefined): string {
  return `${formatDisplayName(person)} (IP: ${person?.ipAddress || "—"})`;
}
