/*
 * Ties the picker to the newGroup store and, once a group is made, goes to its page.
 */
import { useNavigate } from "react-router";
import { useStore } from "zustand";
import { MOST_IN_GROUP } from "../../core/dialogs/groupSize";
import { useDMPage } from "../dmPageContext";
import { CreateGroupChatModal } from "./CreateGroupChatModal";

export function NewGroupModal() {
  const { isOpen, busy, error, close, create } = useStore(useDMPage().newGroup);
  const navigate = useNavigate();
  // Unmounts the picker while closed, so its ticks are gone at the next opening.
  if (!isOpen) return null;
  return (
    <CreateGroupChatModal
      {...{ busy, error }}
      maxParticipants={MOST_IN_GROUP - 1}
      onClose={close}
      onCreate={async (participantIds) => {
        // Null means a refusal or a window closed meanwhile; then the page stays where it is.
        const groupId = await create(participantIds);
        if (groupId !== null) await navigate(`/dm/${groupId}`);
      }}
    />
  );
}
