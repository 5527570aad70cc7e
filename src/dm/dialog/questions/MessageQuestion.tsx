import { useStore } from "zustand";
import { useDialogPage } from "../dialogPageContext";
import { DeletionQuestion } from "./DeletionQuestion";
import { ReportDialog } from "./ReportDialog";

export function MessageQuestion() {
  const { questions } = useDialogPage();
  const { question, ask } = useStore(questions);
  if (!question) return null;
  const Question = question.about === "report" ? ReportDialog : DeletionQuestion;
  return <Question message={question.message} onClose={() => ask(null)} />;
}
