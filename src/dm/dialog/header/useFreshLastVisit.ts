import { useEffect, useRef } from "react";
import type { Id } from "../../../core/records";
import { useDMPage } from "../../dmPageContext";

/** The record at hand tells when somebody was here before this visit: when he goes, it is read anew. */
export function useFreshLastVisit(dialogId: Id, isHere: boolean): void {
  const { dialogs } = useDMPage();
  const wasHere = useRef(false);
  useEffect(() => {
    if (wasHere.current && !isHere) dialogs.getState().renew(dialogId);
    wasHere.current = isHere;
  }, [dialogs, dialogId, isHere]);
}
