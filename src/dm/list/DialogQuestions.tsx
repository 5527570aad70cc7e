/*
 * Draws the confirmation for whatever question stands in the store of actions, and nothing when
 * there is none. DialogQuestions picks the form by the kind of question; each form calls its
 * action on confirming and asks null on closing. The state of the running request comes from the
 * same store and is spread into the dialog. On success the store takes the question away, which
 * unmounts the form; a refusal leaves it there with the error.
 */
import { useEffect, useState } from "react";
import { useNavigate } from "react-router";
import { useStore } from "zustand";
import { canClearDialogForEveryone } from "../../core/dialogs/dialogRights";
import { buildDirectDialogMap } from "../../core/dialogs/dialogPeople";
import { formatDisplayName } from "../../core/people/userTag";
import { useAuth } from "../../core/session/AuthProvider";
import { ConfirmDialog } from "../../ui/ConfirmDialog";
import { useDialogList, useDMPage } from "../dmPageContext";
import type { DialogQuestion } from "./dialogActions";

/** What the menu of a dialog asks before it does something final. */
export function DialogQuestions() {
  const { question, ask } = useStore(useDMPage().actions);
  // A question about blocking has a friend and no dialog, so it gives null and is never closed by
  // a change of the list.
  const about = question && "dialog" in question ? question.dialog.id : null;
  const isGone = useDialogList((list) => about !== null && list.dialogOf(about) === null);
  // When the dialog leaves the list while its question stands, there is nothing left to decide.
  // Asking null also makes the store ignore an answer that is still on its way.
  useEffect(() => {
    if (isGone) ask(null);
  }, [isGone, ask]);
  switch (question?.about) {
    case "clear":
      return <ClearQuestion {...question} />;
    case "block":
      return <BlockQuestion {...question} />;
    case "leave":
    case "delete":
      return <PartingQuestion {...question} />;
    default:
      return null;
  }
}

/**
 * Clears for the user alone unless the box is ticked. Where the right to clear for everyone is
 * lacking the box isn't drawn, so isForAll keeps its false and the scope stays "self".
 */
function ClearQuestion({ dialog, friend }: Extract<DialogQuestion, { about: "clear" }>) {
  const { clear, ask, asked } = useStore(useDMPage().actions);
  const userId = useAuth((auth) => auth.user?.id);
  const [isForAll, setForAll] = useState(false);
  const whose = friend ? formatDisplayName(friend) : "всех участников";
  return (
    <ConfirmDialog
      {...asked}
      title="Очистить чат?"
      action="Очистить"
      onConfirm={() => clear(dialog.id, isForAll ? "all" : "self")}
      onClose={() => ask(null)}
    >
      <p>Это действие удалит переписку у вас.</p>
      {canClearDialogForEveryone(dialog, userId) && (
        <label className="flex gap-8">
          <input
            type="checkbox"
            checked={isForAll}
            onChange={({ target }) => setForAll(target.checked)}
          />
          Удалить также для {whose}
        </label>
      )}
    </ConfirmDialog>
  );
}

function BlockQuestion({ friend }: Extract<DialogQuestion, { about: "block" }>) {
  const { actions, dialogs } = useDMPage();
  // The functions are read once, without a subscription, because the store never replaces them;
  // only the state of the request has to be followed.
  const { block, ask } = actions.getState();
  const asked = useStore(actions, (state) => state.asked);
  const userId = useAuth((auth) => auth.user?.id);
  const navigate = useNavigate();

  async function confirm(): Promise<void> {
    // Looked up before the block, because a done block reads the friends and the dialogs anew and
    // the pair may no longer be found afterwards.
    const dialogId = buildDirectDialogMap(dialogs.getState().dialogs, userId).get(friend.id);
    // The user is led away only from the dialog with the blocked friend, and openId is read after
    // the wait, so it is the one open by then. With dialog 5 of this friend and dialog 8 open he
    // stays where he is. A friend without a dialog gives undefined, which differs even from an
    // openId of null.
    if (!(await block(friend.id)) || dialogs.getState().openId !== dialogId) return;
    // Not to the page without a view: it would lead back here when this dialog is the latest.
    await navigate("/dm?view=friends");
  }

  return (
    <ConfirmDialog
      {...asked}
      title={`Заблокировать ${formatDisplayName(friend)}?`}
      action="Заблокировать"
      onConfirm={confirm}
      onClose={() => ask(null)}
    >
      Вы перестанете быть друзьями. Писать и звонить вам этот человек больше не сможет.
    </ConfirmDialog>
  );
}

/**
 * The keys are the values of "about", so a question finds its words directly.
 */
const PARTINGS = {
  leave: {
    title: "Выйти из группового чата?",
    text: "Вернуться можно будет только по приглашению участников.",
    action: "Выйти",
  },
  delete: {
    title: "Удалить групповой чат для всех участников?",
    text: "Переписка пропадёт у всех. Это действие необратимо.",
    action: "Удалить",
  },
} as const;

/**
 * Leaving and deleting differ only in their words and in the action called, so they share one
 * form.
 */
function PartingQuestion({
  about,
  dialog,
}: Extract<DialogQuestion, { about: "leave" | "delete" }>) {
  const { leave, deleteGroup, ask, asked } = useStore(useDMPage().actions);
  const { title, text, action } = PARTINGS[about];
  return (
    <ConfirmDialog
      {...asked}
      title={title}
      action={action}
      onConfirm={() => (about === "leave" ? leave : deleteGroup)(dialog.id)}
      onClose={() => ask(null)}
    >
      {text}
    </ConfirmDialog>
  );
}
