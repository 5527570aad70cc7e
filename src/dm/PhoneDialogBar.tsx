/*
 * Gives the phone layout a bar that names the current place between two buttons, each opening a
 * sheet. A single state value holds the opened sheet together with the step it was opened at, so
 * two are never open at once and a sheet doesn't outlast its step. Both sheets stay mounted while
 * closed and hold the navigation and the list that the wide layout shows beside the page.
 */
import { LayoutGrid, MessagesSquare } from "lucide-react";
import { useState } from "react";
import { useParams, useSearchParams } from "react-router";
import { toId } from "../core/recordFields";
import { useAuth } from "../core/session/AuthProvider";
import { MobileSheet } from "../ui/MobileSheet";
import { useOwnStep } from "../ui/useOwnStep";
import { dialogTitleOf } from "./dialogTitle";
import { DMNav } from "./DMNav";
import { useDialogList } from "./dmPageContext";
import { HOME_VIEWS, homeViewOf } from "./sections/homeViews";
import { DMSidebar } from "./list/DMSidebar";

type Sheet = "sections" | "dialogs";

/** On a phone: where one is, and the way to the sections and the dialogs, which wait in sheets. */
export function PhoneDialogBar() {
  const ownStep = useOwnStep();
  // Null means that no sheet is open. A sheet opened at step "a" is dropped in the first render at
  // step "b"; React then renders again before showing anything, so the old sheet doesn't flash
  // over the new page.
  const [opened, setOpened] = useState<{ sheet: Sheet; ownStep: string } | null>(null);
  // Whoever has gone somewhere from a sheet wants to see it, and coming back he has not asked for the sheet.
  if (opened && opened.ownStep !== ownStep) setOpened(null);
  const sheet = opened?.sheet;
  // Notes the step of this render, which is what the comparison above goes by; opening one sheet
  // replaces the other.
  const open = (next: Sheet): void => setOpened({ sheet: next, ownStep });
  const close = (): void => setOpened(null);
  return (
    <div className="dm-phone-bar">
      <button type="button" className="btn-ghost btn-small" onClick={() => open("sections")}>
        <LayoutGrid aria-hidden size={18} strokeWidth={1.75} />
        Разделы
      </button>
      <Place />
      <button type="button" className="btn-ghost btn-small" onClick={() => open("dialogs")}>
        <MessagesSquare aria-hidden size={18} strokeWidth={1.75} />
        Чаты
      </button>
      <MobileSheet open={sheet === "sections"} onClose={close} title="Разделы" keepMounted>
        <DMNav />
      </MobileSheet>
      <MobileSheet
        open={sheet === "dialogs"}
        onClose={close}
        side="right"
        title="Диалоги"
        keepMounted
      >
        <DMSidebar />
      </MobileSheet>
    </div>
  );
}

function Place() {
  const { id } = useParams();
  const [query] = useSearchParams();
  const userId = useAuth((auth) => auth.user?.id);
  // Hooks must run in every render, so the dialog is looked up even when the address has no id;
  // its title is used only when there is one.
  const dialog = useDialogList((list) => list.dialogOf(toId(id)));
  return (
    <div className="dm-phone-place">
      <span className="caption truncate">{id === undefined ? "Личные сообщения" : "Диалог"}</span>
      <b className="truncate" dir="auto">
        {id === undefined
          ? HOME_VIEWS[homeViewOf(query) ?? "add"].title
          : dialogTitleOf(dialog, userId)}
      </b>
    </div>
  );
}
