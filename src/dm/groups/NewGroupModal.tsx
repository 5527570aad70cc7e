import { useNavigate } from "react-router";
import { useStore } from "zustand";
import { useDMPage } from "../dmPageContext";
import { CreateGroupChatModal } from "./CreateGroupChatModal";

/** A group has 15 people, and one of them makes it. */
const MAX_OTHERS = 14;

export function NewGroupModal() {
  const { isOpen, busy, error, close, create } = useStore(useDMPage().newGroup);
  const navigate = useNavigate();
  if (!isOpen) return null;
  return (
    <CreateGroupChatModal
      {...{ busy, error }}
      maxParticipants={MAX_OTHERS}
      onClose={close}
      onCreate={async (participantIds) => {
        const groupId = await create(participantIds);
        if (groupId !== null) await navigate(`/dm/${groupId}`);
      }}
    />
  );
}
