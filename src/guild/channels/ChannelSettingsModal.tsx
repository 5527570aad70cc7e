import { Lock, LockOpen, Trash2 } from "lucide-react";
import { useEffect, useState } from "react";
import type { ReactNode } from "react";
import { useStore } from "zustand";
import { attempt } from "../../core/api/attempt";
import type { AttemptState } from "../../core/api/attempt";
import { clearChannelHistory } from "../../core/api/channelMessages";
import { roleIdsOf } from "../../core/guilds/roleRank";
import { toId } from "../../core/recordFields";
import type { Channel, Id } from "../../core/records";
import { useAuth } from "../../core/session/AuthProvider";
import { useChat } from "../../messages/chatContext";
import { ConfirmDialog } from "../../ui/ConfirmDialog";
import { LoadingIndicator } from "../../ui/LoadingIndicator";
import { Modal } from "../../ui/Modal";
import { SwitchRow } from "../../ui/Switch";
import { OwnSightQuestion } from "../OwnSightQuestion";
import { useGuildPage } from "../page/guildPageContext";
import { createChannelSettings } from "./channelSettings";
import "./channelSettings.css";

const TYPE_LABELS = { text: "Текстовый канал", post: "Обсуждения", voice: "Голосовой канал" };

interface Props {
  channel: Channel;
  onClose: () => void;
}

/** One channel: who may enter it, its history, and its end. */
export function ChannelSettingsModal({ channel, onClose }: Props) {
  const { guild } = useGuildPage();
  const everyone = useStore(guild, ({ roles }) => roles.find(({ name }) => name === "@everyone"));
  const everyoneId = everyone?.id ?? null;
  return (
    <Modal title="Настройки канала" className="channel-settings" onClose={onClose}>
      <p className="muted truncate">
        {TYPE_LABELS[channel.type] ?? TYPE_LABELS.text} • {channel.name}
      </p>
      {/* Of another channel or role nothing is known yet. */}
      <Settings
        key={`${channel.id} ${channel.type} ${everyoneId}`}
        {...{ channel, everyoneId, onClose }}
      />
    </Modal>
  );
}

function Settings({ channel, everyoneId, onClose }: Props & { everyoneId: Id | null }) {
  const { guild, gates } = useGuildPage();
  const { canManageChannels, canDeleteChannels } = useStore(gates);
  const { feed } = useChat();
  const userId = useAuth(({ user }) => toId(user?.id));
  const [settings] = useState(() =>
    createChannelSettings({
      channel,
      everyoneId,
      // A function, so that roles and ownership are looked up when the store asks, not when the
      // modal opens. The owner gets null in place of a list of roles.
      ownRoleIds: () =>
        gates.getState().isOwner ? null : roleIdsOf(guild.getState().members, userId),
    }),
  );
  const { busy, error, isPrivate, isAsking, notice, load, togglePrivacy, closeQuestion, tell } =
    useStore(settings);
  // To others the service doesn't tell how the channel is.
  useEffect(() => void (canManageChannels && load()), [canManageChannels, load]);
  // isPrivate is null while the channel's privacy is unknown. Only then does the indicator replace
  // everything; during a later switch the content stays. If loading fails, busy ends with
  // isPrivate still null, and the error is shown with a button to retry.
  if (busy && isPrivate === null) return <LoadingIndicator size="sm" />;

  const isPost = channel.type === "post";
  const clearing = isPost ? "Очистить обсуждения" : "Очистить историю чата";
  return (
    <>
      {canManageChannels && (
        <section>
          <SwitchRow
            label={
              <>
                Приватный канал{" "}
                <span className="caption" aria-hidden>
                  {isPrivate ? "Включено" : "Выключено"}
                </span>
              </>
            }
            note="Скрывает канал от роли @everyone. Для доступа потребуется отдельная роль."
            mark={isPrivate ? <Lock size={18} /> : <LockOpen size={18} />}
            isOn={isPrivate === true}
            busy={busy}
            disabled={everyoneId === null || isPrivate === null}
            onSwitch={() => void togglePrivacy()}
          />
          {isAsking && (
            <OwnSightQuestion
              {...{ busy, error }}
              name={channel.name}
              onConfirm={() => togglePrivacy({ isSure: true })}
              onClose={closeQuestion}
            />
          )}
          {error && !isAsking && (
            <p className="error-text" role="alert">
              {error}{" "}
              {isPrivate === null && (
                <button type="button" className="btn-link" onClick={() => void load()}>
                  Повторить
                </button>
              )}
            </p>
          )}
        </section>
      )}
      {notice && <output className="caption">{notice}</output>}
      {channel.type !== "voice" && (
        <FinalStep
          title={clearing}
          note="Удаляет все сообщения в этом канале. Действие необратимо."
          question={`Вы уверены, что хотите ${clearing.toLowerCase()}?`}
          busyAction="Очистка..."
          failure="Не удалось очистить историю."
          isAllowed={canManageChannels}
          onConfirm={async () => {
            // The service goes first: if it fails, the await throws, the messages on screen stay,
            // and FinalStep shows the failure.
            await clearChannelHistory(channel.id);
            // Takes the channel's id, since the feed holds a place of its own and this modal is
            // given its channel separately.
            feed.getState().clearHistory(channel.id);
            tell("История очищена");
          }}
        />
      )}
      <FinalStep
        title="Удалить канал"
        note="Полностью удаляет канал и его содержимое без возможности восстановления."
        question={`Удалить ${channel.type === "voice" ? "голосовой канал" : "канал"} «${channel.name}»?`}
        busyAction="Удаление..."
        failure="Не удалось удалить канал."
        isAllowed={canDeleteChannels}
        onConfirm={async () => {
          // The modal closes only after the deletion has succeeded; a failure leaves it open with
          // the error in the question.
          await guild.getState().deleteChannel(channel.id);
          onClose();
        }}
      />
    </>
  );
}

interface FinalStepProps {
  title: string;
  note: ReactNode;
  question: string;
  busyAction: string;
  failure: string;
  /**
   * False disables the button but leaves the step and its note visible.
   */
  isAllowed: boolean;
  /**
   * Must reject on failure, as that is how the step learns to keep the question open.
   */
  onConfirm: () => Promise<void>;
}

/** Something that can't be undone, and the question before it. */
function FinalStep({
  title,
  note,
  question,
  busyAction,
  failure,
  isAllowed,
  onConfirm,
}: FinalStepProps) {
  const [isAsking, setAsking] = useState(false);
  // Shared by the button and the dialog: busy disables the one and changes its label, and the
  // dialog receives both fields.
  const [request, show] = useState<AttemptState>({ busy: false, error: null });

  async function confirm(): Promise<void> {
    // The question closes only on success. After a failure it stays, with the error that attempt
    // passed to show, and the user can confirm again.
    if (await attempt(onConfirm, { show, failure })) setAsking(false);
  }
  function ask(): void {
    // Clears the error of an earlier try, which would otherwise greet the user when the question
    // is reopened. The busy flag is carried over, so a running request is not shown as finished.
    show({ busy: request.busy, error: null });
    setAsking(true);
  }

  // The button and the question use the same title, so the action is confirmed under the name it
  // was started with. The dialog can be dismissed without calling onConfirm.
  return (
    <section className="channel-final-step">
      <div className="grow">
        <h3>{title}</h3>
        <p className="caption">{note}</p>
      </div>
      <button
        type="button"
        className="btn btn-small"
        disabled={!isAllowed || request.busy}
        onClick={ask}
      >
        <Trash2 aria-hidden size={18} strokeWidth={1.75} />
        {request.busy ? busyAction : title}
      </button>
      {isAsking && (
        <ConfirmDialog
          {...request}
          title={title}
          action={title}
          busyAction={busyAction}
          onConfirm={confirm}
          onClose={() => setAsking(false)}
        >
          {question}
        </ConfirmDialog>
      )}
    </section>
  );
}
