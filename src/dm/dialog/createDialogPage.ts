/*
 * Builds the stores of the dialog page and joins them behind one open function. The chat takes its
 * dialog behaviour from the kind made here, whose callbacks lead back to the dialog list and the
 * question store. Opening a dialog marks it active, lets the read marks and call lines follow it,
 * and then opens the chat. The function that open returns takes all of this down again.
 */
import { Flag } from "lucide-react";
import type { StoreApi } from "zustand";
import type { DialogRooms } from "../../core/dialogs/dialogRooms";
import type { Gateway } from "../../core/gateway/listenTo";
import type { NotificationsContextValue } from "../../core/notices/noticesStore";
import { authorOf, toId } from "../../core/recordFields";
import type { AuthUser } from "../../core/records";
import { createChat } from "../../messages/createChat";
import type { Outbox } from "../../messages/outbox/outboxStore";
import { createDialogKind } from "./chat/dialogKind";
import type { DialogList } from "../list/dialogList";
import { createCallLines } from "./call/callLines";
import type { DialogPageStores } from "./dialogPageContext";
import { createGroupAdministration } from "./group/groupAdministration";
import { createMessageQuestions } from "./questions/messageQuestions";
import { createReadMarks } from "./reading/readMarks";
import { ReadMark } from "./reading/ReadMark";

interface Dependencies {
  gateway: Gateway;
  session: { getState(): { user: AuthUser | null } };
  rooms: { getState(): Pick<DialogRooms, "hold"> };
  notices: {
    getState(): Pick<
      NotificationsContextValue,
      "markDialogRead" | "tellDialogRead" | "setActiveDialogId"
    >;
  };
  dialogs: StoreApi<DialogList>;
  outbox: StoreApi<Outbox>;
}

export function createDialogPage(dependencies: Dependencies): DialogPageStores {
  const { gateway, session, notices, dialogs, outbox } = dependencies;
  const readMarks = createReadMarks(gateway);
  const callLines = createCallLines({ gateway, session, dialogs });
  const questions = createMessageQuestions();
  const group = createGroupAdministration(dialogs);
  const { ask } = questions.getState();
  const kind = createDialogKind({
    ...dependencies,
    Marks: ReadMark,
    lines: callLines,
    onRefused: () => dialogs.getState().reload(),
    askToDelete: (message) => ask({ about: "deletion", message }),
    moreEntries(message) {
      const authorId = toId(authorOf(message)?.id);
      // Both conditions count: a message without an author id gives an empty list, and so does the
      // user's own. The session is read at each call, so a later change of user is noticed without
      // building the page anew.
      const isReportable = authorId !== null && authorId !== toId(session.getState().user?.id);
      const report = (): void => ask({ about: "report", message });
      return isReportable ? [{ label: "Пожаловаться", icon: Flag, onPress: report }] : [];
    },
  });
  const chat = createChat({ kind, gateway, session, outbox });

  return {
    chat,
    readMarks,
    questions,
    group,
    open(dialogId) {
      notices.getState().setActiveDialogId(dialogId);
      const ends = [readMarks.getState().follow(dialogId), callLines.getState().follow(dialogId)];
      chat.open(dialogId);
      // Has to run before the next dialog is opened. It sets the chat and the active dialog to
      // null without asking which one they hold, so a late call would close the successor.
      return () => {
        chat.open(null);
        ends.forEach((end) => end());
        ask(null);
        // Clears the window's task but not its unsaved edits, which openEditor may show again
        // later.
        group.getState().close();
        notices.getState().setActiveDialogId(null);
      };
    },
  };
}
