/*
 * Shows the window for whatever the page's questions store holds, a report or a deletion, and
 * empties the store when it closes.
 */
import { useStore } from "zustand";
import { useDialogPage } from "../dialogPageContext";
import { DeletionQuestion } from "./DeletionQuestion";
import { ReportDialog } from "./ReportDialog";

export function MessageQuestion() {
  const { questions } = useDialogPage();
  const { question, ask } = useStore(questions);
  if (!question) return null;
  const { about, message } = question;
  const Question = about === "report" ? ReportDialog : DeletionQuestion;
  // A late answer closes no other question.
  const close = (): void => {
    if (questions.getState().question === question) ask(null);
  };
  // The key gives another message a new window, so a ticked box is not carried over.
  return <Question key={message.id} message={message} onClose={close} />;
}
