/*
 * Takes complaints about direct messages and lets staff decide them. A report is accepted from
 * somebody who may enter the message's dialog, and it stores a shortened copy of the text with the
 * ids of both people. Staff read the list with those ids turned into summaries, and each verdict
 * answers with the whole list again.
 */
import { z } from "zod";
import { clampTextLength } from "../../src/core/api/textLimits";
import type { Id, MessageReport } from "../../src/core/records";
import { summaryById, users } from "../accounts/users";
import { dms, enterDialog, type DmRow } from "../dialogs/rows";
import type { Api } from "../kernel/api";
import { anId, aText } from "../kernel/inputs";
import { found, refuse } from "../kernel/refusal";
import type { Service } from "../kernel/service";
import { defineTable } from "../kernel/world";

interface ReportRow {
  id: Id;
  reason: MessageReport["reason"];
  status: MessageReport["status"];
  reporterId: Id;
  targetId: Id;
  /** A copy, so that deleting the message does not end the matter. */
  content: string;
  description: string;
  moderatorNote: string | null;
}

/** Enough to judge by. A text as long as a book could be reported until nothing more can be kept. */
const LONGEST_COPY = 4000;

const reports = defineTable<ReportRow>("messageReports");
const report = {
  messageId: anId,
  targetUserId: anId,
  reason: z.enum(["abuse", "profanity", "harassment", "spam", "other"]),
  description: aText(),
};
/**
 * "open" is among the verdicts, so a decided report can be opened again.
 */
const verdict = { status: z.enum(["open", "resolved", "rejected"]), note: aText().nullish() };

/** Complaints about messages in dialogs. */
export const reportSection = {
  endpoints({ signedIn, staff }: Api): void {
    signedIn.post("/reports", report, (call) => {
      const { messageId, targetUserId, reason, description } = call.body;
      const message = found(dms(call.service).get(messageId));
      // Called for its check alone: somebody outside the dialog is refused here. The dialog is
      // known from the message, hence the lookup before it.
      enterDialog(call, message.dialogId);
      // The accused must be the author of the message. If Boris wrote it and the report names
      // Vera, it is refused.
      if (message.userId !== targetUserId) throw refuse.input();
      reportMessage(call.service, message, call.user.id, { reason, description });
    });
    staff.get("/reports", ({ service }) => reportList(service));
    staff.patch("/reports/:id", verdict, ({ service, id, body }) => {
      const row = found(reports(service).get(id("id")));
      // The note is replaced each time: a verdict without one, or with an empty one, sets it to
      // null.
      Object.assign(row, { status: body.status, moderatorNote: body.note || null });
      return reportList(service);
    });
  },
};

/**
 * Does not check whether the reporter may see the message; that is up to the caller. The target is
 * taken from the message itself.
 */
export function reportMessage(
  service: Service,
  message: DmRow,
  reporterId: Id,
  given: Pick<ReportRow, "reason" | "description">,
): void {
  const { userId: targetId } = message;
  // A message of 100,000 letters leaves 4000 of them in the report.
  const content = clampTextLength(message.content, LONGEST_COPY);
  const values = { reporterId, targetId, content, status: "open", moderatorNote: null } as const;
  reports(service).insert({ ...values, ...given });
}

/**
 * Newest first. The ids and the copied text are taken out of the row and come back as people and a
 * message.
 */
function reportList(service: Service): MessageReport[] {
  // Adds the last known IP address to the summary, for reporter and target alike; it is undefined
  // if there is no recorded sign-in.
  const person = (id: Id) => ({
    ...summaryById(service, id),
    ipAddress: users(service).get(id)?.lastSignIn?.ipAddress,
  });
  return reports(service)
    .all()
    .toReversed()
    .map(({ reporterId, targetId, content, ...row }) => ({
      ...row,
      reporter: person(reporterId),
      target: person(targetId),
      message: { user: summaryById(service, targetId), content },
    }));
}
