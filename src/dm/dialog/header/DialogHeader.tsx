/*
 * Draws the head of a dialog: its title, the peer's status, a notice of a call that can be joined,
 * and the buttons. The parts read the open dialog through the same hook, so they agree on whether
 * it is loaded and whether it is a group. The group buttons only set a task in the page's group
 * store, and GroupWindows shows the window for it. Whether the member list is shown belongs to the
 * parent, which is merely told of a click.
 */
import { Pencil, Phone, UserPlus } from "lucide-react";
import { getDialogParticipants } from "../../../core/dialogs/dialogPeople";
import {
  canInviteGroupParticipants,
  canRenameGroupDialog,
} from "../../../core/dialogs/dialogRights";
import { formatDisplayName } from "../../../core/people/userTag";
import type { Id } from "../../../core/records";
import { IconButton } from "../../../ui/IconButton";
import { LoadingIndicator } from "../../../ui/LoadingIndicator";
import { UserName } from "../../../ui/people/UserName";
import { dialogTitleOf } from "../../dialogTitle";
import { CallButtons } from "../call/CallButtons";
import { useDialogCall } from "../call/useDialogCall";
import { useDialogPage } from "../dialogPageContext";
import { useOpenDialog } from "../useOpenDialog";
import { PeerStatus } from "./PeerStatus";
import { TypingNote } from "./TypingNote";

interface Props {
  dialogId: Id;
  isMembersShown: boolean;
  onToggleMembers: () => void;
}

/** Whom one talks to, what they are doing, and what can be begun together. */
export function DialogHeader({ dialogId, isMembersShown, onToggleMembers }: Props) {
  const { dialog, isGroup, peer } = useOpenDialog();
  // The key on PeerStatus mounts it anew for each dialog, so no state of the previous peer carries
  // over.
  return (
    <header className={`dialog-header ${isGroup ? "is-group" : ""}`}>
      <div className="dialog-heading">
        <Title />
        {peer && <PeerStatus key={dialogId} dialogId={dialogId} peer={peer} />}
        <RunningCall dialogId={dialogId} />
      </div>
      <div className="dialog-actions">
        <CallButtons dialogId={dialogId} />
        {dialog && isGroup && <GroupActions />}
        {isGroup && (
          <button
            type="button"
            className="btn-ghost btn-small"
            aria-expanded={isMembersShown}
            onClick={onToggleMembers}
          >
            Участники
          </button>
        )}
      </div>
    </header>
  );
}

/**
 * Until the dialog is loaded an indicator takes the heading's place. A dialog with a peer shows
 * that person's name, and one without, such as a group, gets its title from dialogTitleOf. The
 * typing note stands outside this choice and is rendered in all three cases.
 */
function Title() {
  const { dialog, userId, peer } = useOpenDialog();
  return (
    <div className="dialog-title">
      {dialog ? (
        <h1 className="truncate" dir="auto">
          {peer ? (
            <>
              <span className="dialog-title-kind">Диалог с </span>
              <UserName user={peer} />
            </>
          ) : (
            dialogTitleOf(dialog, userId)
          )}
        </h1>
      ) : (
        <LoadingIndicator inline size="sm" />
      )}
      <TypingNote people={getDialogParticipants(dialog)} />
    </div>
  );
}

/** The others talk already. */
function RunningCall({ dialogId }: { dialogId: Id }) {
  const { dialog, isGroup } = useOpenDialog();
  const { joinableUserIds } = useDialogCall(dialogId);
  // One id is enough to tell whether there is anybody to join; an empty list leaves it undefined
  // and the notice out.
  const [firstId] = joinableUserIds;
  if (firstId === undefined) return null;
  // Only the text for a dialog of two uses this person, and it falls back to a general word if the
  // id is not among the participants. A group gives the number instead: three joinable ids read as
  // 3.
  const person = getDialogParticipants(dialog).find(({ id }) => id === firstId);
  const who = isGroup
    ? `В звонке: ${joinableUserIds.length} участ.`
    : `${person ? formatDisplayName(person) : "Собеседник"} в звонке.`;
  return (
    <p className="dialog-running-call">
      <Phone aria-hidden size={14} strokeWidth={1.75} />
      <span className="truncate">{who} Нажмите кнопку звонка, чтобы подключиться.</span>
    </p>
  );
}

function GroupActions() {
  const { dialog, userId } = useOpenDialog();
  // Read without subscribing, as the actions are made once with the store and stay the same. The
  // header thus does not render again with each letter typed in the editor.
  const { openEditor, begin } = useDialogPage().group.getState();
  // The two rights are checked separately, so one button may appear without the other. Renaming
  // goes through openEditor and not begin, because only openEditor compares the group with the one
  // the edits were based on and drops outdated edits.
  return (
    <>
      {dialog && canRenameGroupDialog(dialog, userId) && (
        <IconButton
          icon={Pencil}
          size={20}
          label="Изменить название"
          onClick={() => openEditor(dialog)}
        />
      )}
      {canInviteGroupParticipants(dialog, userId) && (
        <IconButton
          icon={UserPlus}
          size={20}
          label="Добавить участников"
          onClick={() => begin({ about: "newcomers" })}
        />
      )}
    </>
  );
}
