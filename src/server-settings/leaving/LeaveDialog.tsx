/*
 * Asks whether to leave the guild, and has an owner name an heir first. The `leaving` store
 * decides whether the question is open and carries it out; only the choice of the heir is kept
 * here.
 */
import { useState } from "react";
import { useStore } from "zustand";
import { toId } from "../../core/recordFields";
import type { Id } from "../../core/records";
import { useAuth } from "../../core/session/AuthProvider";
import { ConfirmDialog } from "../../ui/ConfirmDialog";
import { MemberChoice } from "../MemberChoice";
import { useOpenGuild, useRights, useServerSettings } from "../serverSettings";

export function LeaveDialog() {
  const isAsked = useStore(useServerSettings().leaving, (question) => question.isAsked);
  // The question is a component of its own so that closing it unmounts it, and the next opening
  // starts without an earlier choice.
  return isAsked && <OpenQuestion />;
}

function OpenQuestion() {
  const { busy, error, confirm, close } = useStore(useServerSettings().leaving);
  const isOwner = useRights((rights) => rights.isOwner);
  const userId = useAuth((auth) => toId(auth.user?.id));
  const [chosenId, choose] = useState<Id | null>(null);
  // Derived at each render, not stored, so the heir shown is also the one sent.
  const heirId = useHeir(chosenId, userId);
  return (
    <ConfirmDialog
      title="Покинуть сервер"
      action="Покинуть"
      busyAction="Выходим..."
      busy={busy}
      error={error}
      disabled={isOwner && heirId === null}
      onConfirm={() => confirm(isOwner ? heirId : null)}
      onClose={close}
    >
      {isOwner ? (
        <>
          <p>Вы владелец сервера. Выберите нового владельца перед выходом.</p>
          <MemberChoice
            label="Новый владелец"
            empty="Нет доступных участников"
            chosenId={heirId}
            without={userId}
            onChoose={choose}
          />
        </>
      ) : (
        <p>После выхода вы больше не будете участником этого сервера.</p>
      )}
    </ConfirmDialog>
  );
}

/** The chosen one as long as he is a member, else the first who could be. */
function useHeir(chosenId: Id | null, userId: Id | null): Id | null {
  // With members 7, 8 and 9 and user 7, no choice gives 8, and choosing 9 gives 9 until that
  // member is gone, then 8 again. An owner who is alone gets null, which disables the
  // confirmation.
  return useOpenGuild(({ members }) => {
    const ids = members.map(({ user }) => toId(user?.id));
    if (chosenId !== null && ids.includes(chosenId)) return chosenId;
    return ids.find((id) => id !== null && id !== userId) ?? null;
  });
}
