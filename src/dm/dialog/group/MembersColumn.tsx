/*
 * Places the member list in a side panel, or on a phone in a sheet. The parent keeps the open
 * state, and neither form opens for a dialog of two.
 */
import { getDialogParticipants } from "../../../core/dialogs/dialogPeople";
import { MobileSheet } from "../../../ui/MobileSheet";
import { PHONE_LAYOUT, useMediaQuery } from "../../../ui/useMediaQuery";
import { useOpenDialog } from "../useOpenDialog";
import { DialogMembers } from "./DialogMembers";

interface Props {
  isOpen: boolean;
  onClose: () => void;
}

/** The people of a group beside its messages, or on a phone in a sheet over them. */
export function MembersColumn({ isOpen, onClose }: Props) {
  const { dialog, isGroup } = useOpenDialog();
  const isPhone = useMediaQuery(PHONE_LAYOUT);
  if (isPhone) {
    // Unlike the panel, the sheet is rendered while closed too, even before a dialog is loaded.
    // With no participants the title therefore leaves out the count.
    const { length } = getDialogParticipants(dialog);
    return (
      <MobileSheet
        side="right"
        title={length > 0 ? `Участники · ${length}` : "Участники"}
        open={isOpen && isGroup}
        onClose={onClose}
      >
        <DialogMembers />
      </MobileSheet>
    );
  }
  return (
    isOpen &&
    isGroup && (
      <aside className="panel">
        <DialogMembers />
      </aside>
    )
  );
}
