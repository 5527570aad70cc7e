/*
 * Lets somebody tick friends and hands their ids to onCreate. The friends come from the shared
 * provider, the ticks are kept here, and the request itself belongs to the owner, who passes its
 * busy and error back in. Nothing here closes the window after a success: the owner does that by
 * ceasing to render it.
 */
import { useEffect, useState } from "react";
import type { AttemptState } from "../../core/api/attempt";
import { useFriends } from "../../core/people/FriendsProvider";
import type { Id } from "../../core/records";
import { Form, FormErrorText, SubmitButton } from "../../ui/forms/Form";
import { Modal } from "../../ui/Modal";
import { PeoplePicker } from "../../ui/people/PeoplePicker";
import "./CreateGroupChatModal.css";

/**
 * Both fields of the attempt may be left out by an owner who has no progress to show.
 */
interface Props extends Partial<AttemptState> {
  title?: string;
  submitLabel?: string;
  /** People who are there already. */
  excludeIds?: readonly Id[];
  /**
   * Counts the people who can be ticked here, not the size of the whole group.
   */
  maxParticipants: number;
  /** In the order in which they were ticked. Not called while busy. */
  onCreate: (participantIds: readonly Id[]) => void | Promise<unknown>;
  onClose: () => void;
}

/** Friends to start a group with, or to add to one. It stays until its owner takes it away. */
export function CreateGroupChatModal({
  title = "Создать общий чат",
  submitLabel = "Создать",
  excludeIds = [],
  maxParticipants,
  busy,
  error,
  onCreate,
  onClose,
}: Props) {
  const { friends, loading, failure, load, reload } = useFriends();
  // The void keeps the effect from returning load's result, which React would take for a cleanup.
  useEffect(() => void load(), [load]);
  const [chosen, setChosen] = useState<readonly Id[]>([]);
  // With a limit of 9, 1 to 9 ticks can be sent, 0 or 10 cannot.
  const canCreate = chosen.length > 0 && chosen.length <= maxParticipants;
  return (
    <Modal
      title={title}
      className="dm-group-picker"
      closeOnPress={false}
      closeOnEscape={false}
      {...{ onClose }}
    >
      <Form busy={busy} error={error} onSubmit={() => onCreate(chosen)}>
        <p className="caption">Выберите от 1 до {maxParticipants} участников.</p>
        <PeoplePicker
          people={friends.filter(({ id }) => !excludeIds.includes(id))}
          empty="Пока нет друзей для выбора."
          loading={loading}
          error={failure && (failure.message ?? "Не удалось загрузить друзей.")}
          onRetry={reload}
          chosen={chosen}
          limit={maxParticipants}
          onChange={setChosen}
        />
        <FormErrorText />
        <div className="modal-actions">
          <SubmitButton disabled={!canCreate}>{submitLabel}</SubmitButton>
          <button type="button" className="btn-ghost" onClick={onClose}>
            Отмена
          </button>
        </div>
      </Form>
    </Modal>
  );
}
