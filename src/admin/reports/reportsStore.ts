import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { setUserBlock } from "../../core/api/administration";
import { attempt } from "../../core/api/attempt";
import { createReading } from "../../core/api/reading";
import type { Reading } from "../../core/api/reading";
import { SERVICE_SILENT } from "../../core/api/refusal";
import { getReports, settleReport } from "../../core/api/reports";
import { toId } from "../../core/recordFields";
import type { Id, MessageReport } from "../../core/records";
import { keepCardTexts } from "../panel/keepCardTexts";
import { blockOrder } from "../users/blocks";
import type { BlockDuration } from "../users/blocks";
import {
  NOTE_NOT_SAVED,
  banReason,
  describeBlockProblem,
  describeProblem,
  isSameVerdict,
  isWholeVerdict,
  noteOf,
  othersNote,
  verdictOf,
} from "./reportEdits";
import type { ReportEdit, ReportFilter } from "./reportEdits";

/** Complaints about messages. */
export interface ReportsState {
  readonly filter: ReportFilter;
  readonly reports: StoreApi<Reading<readonly MessageReport[]>>;
  readonly edits: ReadonlyMap<Id, ReportEdit>;

  readonly load: () => Promise<void>;
  /** A new status or note is saved at once, a reason for a ban only with the ban. */
  readonly edit: (
    report: MessageReport,
    change: Pick<ReportEdit, "status" | "note" | "blockReason">,
  ) => void;
  /** Blocks the person complained about, then settles the report. */
  readonly resolveAndBan: (report: MessageReport, duration: BlockDuration) => Promise<void>;
}

const NO_ANSWER = "Сервис не ответил.";

export function createReports(userId: Id | null): StoreApi<ReportsState> {
  /** For each report there is one request at a time. */
  const saves = new Map<Id, Promise<boolean>>();
  /** Notes that were sent in vain, as far as anybody knows here: each of them may have arrived or not. */
  const doubtful = new Map<Id, string[]>();

  const store = createStore<ReportsState>((set, get) => {
    const reports = createReading<readonly MessageReport[]>({
      initial: [],
      read: getReports,
      failure: "Не удалось загрузить репорты.",
    });

    const editOf = (reportId: Id): ReportEdit => get().edits.get(reportId) ?? {};

    function note(reportId: Id, change: ReportEdit): void {
      const edits = new Map(get().edits);
      set({ edits: edits.set(reportId, { ...editOf(reportId), ...change }) });
    }

    /** Of a note from before a reload of the page only the list tells whether it was saved. */
    function settleNotes(): void {
      for (const [id, { note: typed, problem = NOTE_NOT_SAVED }] of get().edits) {
        const report = listed(id);
        if (!report || typed === undefined || saves.has(id)) continue;
        const isSaved = typed.trim() === (report.moderatorNote ?? "").trim();
        note(id, isSaved ? { note: undefined, savedNote: typed } : { problem });
      }
    }

    const listed = (reportId: Id): MessageReport | undefined =>
      reports.getState().value.find(({ id }) => id === reportId);

    /** Only this report: the others may be older in the reply than they are here. */
    const take = (report: MessageReport): void =>
      reports
        .getState()
        .change((known) => known.map((one) => (one.id === report.id ? report : one)));

    /** Sends what staff have left, and again while they change it: the newest always goes last. */
    async function sendNewest(report: MessageReport): Promise<boolean> {
      const { id } = report;
      let sent = editOf(id);
      /** Of the stored note, what may come from here, the newest first. */
      const own = [...(doubtful.get(id) ?? []), sent.noteOver ?? noteOf(report)];

      /** Status and note go together, and a colleague may have changed either. */
      async function readNewest(): Promise<MessageReport | undefined> {
        try {
          return (await getReports()).find((one) => one.id === id);
        } catch (failure) {
          if (isWholeVerdict(sent)) return undefined;
          throw failure;
        }
      }
      async function send(): Promise<MessageReport> {
        // Ahead of the reading: also when that fails, only what is changed from now on goes out once more.
        sent = editOf(id);
        const newest = await readNewest();
        if (sent.note !== undefined) {
          const others = newest ? othersNote(noteOf(newest), [...own, sent.note]) : "";
          own.unshift(sent.note);
          sent = { ...sent, savedNote: others ? `${others}\n${sent.note}` : sent.note };
        }
        const verdict = verdictOf(newest ?? report, sent);
        const { status } = verdict;
        const moderatorNote = sent.note === undefined ? verdict.note : sent.savedNote;
        const replied = await settleReport(id, { status, note: moderatorNote });
        return replied.find((one) => one.id === id) ?? { ...report, status, moderatorNote };
      }
      for (;;) {
        const isDone = await attempt(send, {
          failure: NO_ANSWER,
          silence: SERVICE_SILENT,
          show: ({ error }) => note(id, { problem: error && describeProblem(editOf(id), error) }),
          take(settled) {
            // A colleague's decision shows with the next look at the list: it would take the card from who writes.
            take(sent.status === undefined ? { ...settled, status: report.status } : settled);
          },
        });
        if (isSameVerdict(sent, editOf(id))) {
          const saved = { note: undefined, noteOver: undefined, savedNote: sent.savedNote };
          // A refused status gives way to the real one; a refused note stays to be sent again.
          note(id, { status: undefined, ...(isDone && saved) });
          doubtful.set(id, isDone ? [] : own);
          // Here and not a moment later, when the next change may already wait for it.
          saves.delete(id);
          return isDone;
        }
      }
    }

    function save(report: MessageReport): Promise<boolean> {
      const running = saves.get(report.id) ?? sendNewest(report);
      saves.set(report.id, running);
      return running;
    }

    return {
      filter: "open",
      reports,
      edits: new Map(),

      async load() {
        if (await reports.getState().load()) settleNotes();
      },
      edit(report, change) {
        const isBegun = change.note !== undefined && editOf(report.id).note === undefined;
        note(report.id, { ...change, ...(isBegun && { noteOver: noteOf(report) }) });
        if (change.blockReason === undefined) void save(report);
      },
      async resolveAndBan(report, duration) {
        const { id } = report;
        const targetId = toId(report.target?.id);
        if (targetId === null || editOf(id).isBanning) return;
        const { blockReason } = editOf(id);
        const noteNow = () => verdictOf(listed(id) ?? report, editOf(id)).note;
        const noteBefore = noteNow();
        const reason = banReason(listed(id) ?? report, editOf(id));
        const order = { ...blockOrder(duration, reason), permanent: duration === "permanent" };
        note(id, { isBanning: true });
        const isBlocked = await attempt(() => setUserBlock(targetId, order), {
          failure: NO_ANSWER,
          silence: SERVICE_SILENT,
          show: ({ error }) => note(id, { problem: error && describeBlockProblem(error) }),
        });
        if (isBlocked) {
          const isTypedSince = noteNow() !== noteBefore;
          const settled = { note: reason, noteOver: noteBefore?.trim() };
          note(id, { status: "resolved", ...(!isTypedSince && settled) });
          if (await save(report)) {
            if (editOf(id).blockReason === blockReason) note(id, { blockReason: undefined });
            void get().load();
          }
        }
        note(id, { isBanning: false });
      },
    };
  });
  keepCardTexts(store, { userId, cards: "edits", texts: ["note", "noteOver", "blockReason"] });
  return store;
}
