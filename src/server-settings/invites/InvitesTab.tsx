/*
 * Draws the invitation tab: a form for a new link above the list of existing ones. State and
 * actions come from the `invites` stores of the server settings, so the components keep nothing
 * themselves. Typed values go into the form store, `create` and `revoke` read or change the
 * stores, and the components render again from them. What is running is found in `steps` under a
 * text key, and the outcome of a step is shown once, below the list.
 */
import { Trash2 } from "lucide-react";
import { useEffect } from "react";
import { useStore } from "zustand";
import { buildGuildInviteLink } from "../../core/api/invites";
import { formatExactTime } from "../../core/dates";
import type { GuildInvite } from "../../core/records";
import { CopyButton } from "../../ui/CopyButton";
import { Form, SubmitButton } from "../../ui/forms/Form";
import { NumberField } from "../../ui/forms/NumberField";
import { useForm } from "../../ui/forms/useForm";
import { leaveFocusAround } from "../../ui/leaveFocusAround";
import { pressOnce } from "../../ui/pressOnce";
import { SettingsCard } from "../../ui/settings/SettingsCard";
import { ListState } from "../../ui/states/ListState";
import { Tabs } from "../../ui/Tabs";
import { RightsNote } from "../RightsNote";
import { useRights, useServerSettings } from "../serverSettings";
import { StepOutcome } from "../StepOutcome";
import { inviteStatusOf } from "./inviteState";
import "./invites.css";

/**
 * The keys are the values that `mode` can have in the form store; `as const` keeps them literal,
 * so a chosen tab can be stored as a mode.
 */
const MODES = [
  { key: "permanent", label: "Постоянная" },
  { key: "temporary", label: "На время" },
] as const;

/** The links that lead into the guild. */
export function InvitesTab() {
  const { invites } = useServerSettings();
  // Without this right the tab still shows the form, but disabled, and a reason in place of the
  // links.
  const canManage = useRights((rights) => rights.canManageGuild);
  const { value: links, loading, error, load } = useStore(invites.links);
  useEffect(() => {
    // The links are requested only by those who may manage the guild. As the right is a
    // dependency, gaining it while the tab is open loads them then.
    if (canManage) void load();
  }, [canManage, load]);
  return (
    <>
      {!canManage && <RightsNote>У вас нет прав для управления приглашениями сервера.</RightsNote>}
      <InviteCreation />
      <SettingsCard title="Управление приглашениями">
        <ListState
          forbidden={!canManage && "Ссылки видят те, кто управляет сервером."}
          loading={loading}
          error={error}
          onRetry={() => void load()}
          isEmpty={links.length === 0}
          empty="Активных приглашений пока нет."
        >
          <ul className="server-invites" tabIndex={-1}>
            {links.map((invite) => (
              <InviteRow key={invite.id} invite={invite} />
            ))}
          </ul>
        </ListState>
      </SettingsCard>
      <StepOutcome steps={invites.steps} />
    </>
  );
}

function InviteCreation() {
  const { invites } = useServerSettings();
  const { form, field } = useForm(invites.form);
  // The key has to be the same text that `create` passes to `run`, or the button would never show
  // that it is busy.
  const isCreating = useStore(invites.steps, ({ running }) => running.has("new invite"));
  const canManage = useRights((rights) => rights.canManageGuild);
  // This covers only the controls; `create` checks the right once more before it sends anything.
  const disabled = !canManage;
  return (
    <SettingsCard title="Создать приглашение">
      <Form busy={isCreating} onSubmit={form.create}>
        <div className="server-invite-fields">
          <div className="field">
            Тип ссылки
            <Tabs
              label="Тип ссылки"
              tabs={MODES}
              active={form.mode}
              disabled={disabled}
              onChoose={(mode) => invites.form.setState({ mode })}
            />
          </div>
          {form.mode === "temporary" && (
            <NumberField
              label="Срок действия (в минутах)"
              disabled={disabled}
              {...field("minutes")}
            />
          )}
          <NumberField
            label="Лимит использований (0 - без лимита)"
            disabled={disabled}
            {...field("maxUses")}
          />
        </div>
        <div className="server-invite-made">
          <SubmitButton disabled={disabled}>
            {isCreating ? "Создаем..." : "Создать ссылку"}
          </SubmitButton>
          <output className="caption">{form.lastLink}</output>
        </div>
      </Form>
    </SettingsCard>
  );
}

function InviteRow({ invite }: { invite: GuildInvite }) {
  const { invites } = useServerSettings();
  // The tab's form store also holds the actions for the rows, so a copied link appears in the same
  // output as one just made.
  const { revoke, tellCopied } = useStore(invites.form);
  // The id in the key ties the busy state to this row: while `invite 1` is running, the button of
  // invite 2 can still be pressed. It must match the key used in `revoke`.
  const isRevoking = useStore(invites.steps, ({ running }) => running.has(`invite ${invite.id}`));
  // Where no link can be built the row shows the bare code instead.
  const link = buildGuildInviteLink(invite.code);
  // Judged by the time of this render, as no time is passed in.
  const { label, isOpen } = inviteStatusOf(invite);
  return (
    <li ref={leaveFocusAround} className="server-invite">
      <div className="grow">
        <p className="server-invite-link">{link || invite.code}</p>
        <ul className="caption tabular">
          <li>
            Статус: <span className={isOpen ? "is-open" : "is-over"}>{label}</span>
          </li>
          <li>
            Использований: {invite.usedCount || 0} /{" "}
            {Number(invite.maxUses) > 0 ? invite.maxUses : "∞"}
          </li>
          <li>Действует до: {formatExactTime(invite.expiresAt) || "Навсегда"}</li>
          <li>Создано: {formatExactTime(invite.createdAt)}</li>
        </ul>
      </div>
      <div className="server-invite-actions">
        <CopyButton
          text={link}
          label="Копировать"
          className="btn-ghost btn-small"
          onCopied={(isCopied) => tellCopied(link, isCopied)}
        />
        <button
          type="button"
          className="btn-ghost btn-small server-danger"
          {...pressOnce(() => void revoke(invite.id), isRevoking)}
        >
          <Trash2 aria-hidden size={18} strokeWidth={1.75} />
          {isRevoking ? "Удаляем..." : "Удалить"}
        </button>
      </div>
    </li>
  );
}
