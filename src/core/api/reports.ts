import type { Id, MessageReport } from "../records";
import { apiClient } from "./apiClient";

/** For staff, newest first. */
export async function getReports(): Promise<MessageReport[]> {
  return (await apiClient.get<MessageReport[] | null>("/reports")).data || [];
}

export interface ReportVerdict {
  status: MessageReport["status"];
  /** The moderator's. */
  note?: string | null;
}

/** Answers with the whole list. */
export async function settleReport(id: Id, verdict: ReportVerdict): Promise<MessageReport[]> {
  return (await apiClient.patch<MessageReport[] | null>(`/reports/${id}`, verdict)).data || [];
}

export interface NewReport {
  messageId: Id;
  reason: MessageReport["reason"];
  /** May be empty. */
  description: string;
  /** Who wrote the message. */
  targetUserId: Id;
}

/** Reports a message of a dialog. */
export async function reportMessage(report: NewReport): Promise<void> {
  await apiClient.post("/reports", report);
}
