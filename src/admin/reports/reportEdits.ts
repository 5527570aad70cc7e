import { SERVICE_SILENT } from "../../core/api/refusal";
import type { ReportVerdict } from "../../core/api/reports";
import type { MessageReport } from "../../core/records";

type Status = MessageReport["status"];
export type ReportFilter = Status | "all";

/** What staff have done to a report and the service doesn't know yet, or has refused. */
export interface ReportEdit {
  readonly status?: Status;
  readonly note?: string;
  /** What the report said when the note was begun. */
  readonly noteOver?: string;
  /** As it was typed: the service keeps it without the blanks around it, and the next word needs them. */
  readonly savedNote?: string;
  /** Sent nowhere until a ban. */
  readonly blockReason?: string;
  readonly isBanning?: boolean;
  /** Which step failed, and why. */
  readonly problem?: string | null;
}

/** The report as staff left it. */
export function verdictOf(report: MessageReport, edit: ReportEdit = {}): ReportVerdict {
  return {
    status: edit.status ?? report.status,
    note: edit.note ?? storedNote(report, edit),
  };
}

/** As the service keeps it. */
export function noteOf({ moderatorNote }: MessageReport): string {
  return (moderatorNote ?? "").trim();
}

/** What colleagues have added to a note that is being changed here: without the first of the own texts that it holds. */
export function othersNote(stored: string, own: readonly string[]): string {
  const lines = `\n${stored}\n`;
  const known = own.map((text) => `\n${text.trim()}\n`).find((text) => lines.includes(text));
  return known ? lines.replace(known, () => "\n").trim() : stored;
}

/** Another one than was saved here is a colleague's. */
function storedNote({ moderatorNote }: MessageReport, { savedNote }: ReportEdit) {
  return savedNote?.trim() === (moderatorNote ?? "").trim() ? savedNote : moderatorNote;
}

export function isSameVerdict(left: ReportEdit, right: ReportEdit): boolean {
  return left.status === right.status && left.note === right.note;
}

/** Nothing of the report itself is left in it. */
export function isWholeVerdict({ status, note }: ReportEdit): boolean {
  return status !== undefined && note !== undefined;
}

/** What a ban is given for: its own reason, also an emptied one, else the note. */
export function banReason(report: MessageReport, edit: ReportEdit = {}): string {
  return edit.blockReason ?? verdictOf(report, edit).note ?? "";
}

export function describeBlockProblem(reason: string): string {
  return reason === SERVICE_SILENT ? reason : `Пользователь не заблокирован. ${reason}`;
}

export const NOTE_NOT_SAVED = "Заметка не сохранена.";

export function describeProblem({ isBanning, note }: ReportEdit, reason: string): string {
  // Nobody knows whether it was saved, and saving it again does no harm.
  if (reason === SERVICE_SILENT) return reason;
  if (isBanning) return `Пользователь заблокирован, но репорт не закрыт. ${reason}`;
  return `${note === undefined ? "Статус не изменён." : NOTE_NOT_SAVED} ${reason}`;
}
