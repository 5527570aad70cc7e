/*
 * Draws the window for the current task of the group store, if there is one. The task is set
 * elsewhere, by the header or the member list for instance; here it is checked against the user's
 * present rights or the running call, and closed once these no longer allow it. Each window takes
 * busy, error and its action from the same store, so the store also decides when a window goes
 * away.
 */
import { useEffect } from "react";
import { useNavigate } from "react-router";
import { useStore } from "zustand";
import { useDmCall } from "../../../calls/dmCallContext";
import { getDialogParticipants } from "../../../core/dialogs/dialogPeople";
import {
  canInviteGroupParticipants,
  canRenameGroupDialog,
  isGroupDialogOwner,
} from "../../../core/dialogs/dialogRights";
import { MOST_IN_GROUP } from "../../../core/dialogs/groupSize";
import { formatDisplayName } from "../../../core/people/userTag";
import type { Dialog, Id, UserSummary } from "../../../core/records";
import { ConfirmDialog } from "../../../ui/ConfirmDialog";
import { CreateGroupChatModal } from "../../groups/CreateGroupChatModal";
import { useDialogPage } from "../dialogPageContext";
import { useOpenDialog } from "../useOpenDialog";
import { GroupEditor } from "./GroupEditor";

/** What is being done to the open group, or to the call that is to become one. */
export function GroupWindows() {
  const { group } = useDialogPage();
  const task = useStore(group, (state) => state.task);
  const { dialog, userId, peer } = useOpenDialog();
  const isInCall = useDmCall(({ callState }) => callState.dialogId === (dialog?.id ?? 0));
  // The table says for each kind of task whether it is still allowed, and the task picks its
  // entry. A removal by someone who has ceased to be the owner reads false, so it is over. While
  // no dialog is loaded nothing counts as over, and the task is kept.
  const isOver =
    dialog !== null &&
    task !== null &&
    !{
      settings: canRenameGroupDialog(dialog, userId),
      newcomers: canInviteGroupParticipants(dialog, userId),
      removal: isGroupDialogOwner(dialog, userId),
      call: peer !== null && isInCall,
    }[task.about];

  // With the next call or right it would come back by itself.
  useEffect(() => {
    if (isOver) group.getState().close();
  }, [isOver, group]);

  // The effect runs only after this render, so isOver is checked here too; otherwise the window
  // would be drawn once more without the right behind it.
  if (!dialog || !task || isOver) return null;
  switch (task.about) {
    case "settings":
      return <GroupEditor dialog={dialog} />;
    case "newcomers":
      return <Newcomers dialog={dialog} />;
    case "removal":
      return <Removal dialog={dialog} user={task.user} />;
    // Only "call" is left. The table has already required a peer, but userId can still be null,
    // and then nothing is drawn.
    default:
      return peer && userId !== null && <GroupCall {...{ dialog, peer, userId }} />;
  }
}

function Newcomers({ dialog }: { dialog: Dialog }) {
  const { busy, error, add, close } = useStore(useDialogPage().group);
  // These ids are excluded from the choice and also use up places. If the limit were 10, four
  // people present would leave 6; a group above the limit leaves 0, not a negative number.
  const presentIds = getDialogParticipants(dialog).map(({ id }) => id);
  return (
    <CreateGroupChatModal
      {...{ busy, error }}
      title="Добавить участников"
      submitLabel="Добавить"
      excludeIds={presentIds}
      maxParticipants={Math.max(0, MOST_IN_GROUP - presentIds.length)}
      onCreate={(participantIds) => add(dialog.id, participantIds)}
      onClose={close}
    />
  );
}

/**
 * Does not close itself after success: the store clears the task, and with it this window.
 */
function Removal({ dialog, user }: { dialog: Dialog; user: UserSummary }) {
  const { busy, error, remove, close } = useStore(useDialogPage().group);
  return (
    <ConfirmDialog
      {...{ busy, error }}
      title="Исключить из группы"
      action="Исключить"
      onConfirm={() => remove(dialog.id, user.id)}
      onClose={close}
    >
      Исключить {formatDisplayName(user)} из группы?
    </ConfirmDialog>
  );
}

interface GroupCallProps {
  dialog: Dialog;
  peer: UserSummary;
  userId: Id;
}

/** A call of two moves into a group of its own. */
function GroupCall({ dialog, peer, userId }: GroupCallProps) {
  const { busy, error, createForCall, close } = useStore(useDialogPage().group);
  const callType = useDmCall(({ callState }) => callState.type ?? "audio");
  const startOutgoingCall = useDmCall((call) => call.startOutgoingCall);
  const navigate = useNavigate();

  // The group has to exist before the call can move. If none came of it, for example because only
  // the peer was invited again, the user stays on this page and no new call is started.
  async function move(invitedIds: readonly Id[]): Promise<void> {
    const groupId = await createForCall(peer.id, invitedIds);
    if (groupId === null) return;
    await navigate(`/dm/${groupId}`);
    // The old dialog's id and the call type were captured when move began, so they still describe
    // the call being left although the page has changed to the new group.
    await startOutgoingCall(callType, groupId, { upgradeFromDialogId: dialog.id });
  }

  return (
    <CreateGroupChatModal
      {...{ busy, error }}
      title="Добавить участника в звонок"
      submitLabel="Создать групповой звонок"
      excludeIds={[userId, peer.id]}
      // Two are there already.
      maxParticipants={MOST_IN_GROUP - 2}
      onCreate={move}
      onClose={close}
    />
  );
}
