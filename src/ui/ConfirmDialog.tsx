import { useState } from "react";
import type { ReactNode } from "react";
import type { AttemptState } from "../core/api/attempt";
import { Form, FormErrorText, SubmitButton } from "./forms/Form";
import { TextField } from "./forms/TextField";
import { Modal } from "./Modal";
import { takeFocus } from "./usePopup";
import "./ConfirmDialog.css";

interface ConfirmField {
  label?: string;
  placeholder?: string;
  type?: "text" | "password";
  /** Nothing happens before exactly this was typed; blanks around it don't count. */
  expected?: string;
}

interface Props extends Partial<AttemptState> {
  title: string;
  /** What happens and what follows from it; more controls, where the answer needs them. */
  children: ReactNode;
  /** The words on the button that does it, and while it is being done. */
  action: string;
  busyAction?: string;
  /** Something to type first. What was typed goes to `onConfirm`. */
  field?: ConfirmField;
  /** False for what costs something but destroys nothing. */
  isFinal?: boolean;
  disabled?: boolean;
  /** Not called while busy. */
  onConfirm: (typed: string) => void | Promise<unknown>;
  /** Not called while busy either: what already runs can't be taken back, and nothing may look as if it could. */
  onClose: () => void;
}

/**
 * Asks before something final. It stays until its owner takes it away, and shows why it was refused:
 *
 *     <ConfirmDialog {...deletion} title="Удалить сервер" action="Удалить" onConfirm={remove} onClose={close}>
 *       Это действие необратимо.
 *     </ConfirmDialog>
 */
export function ConfirmDialog({
  title,
  children,
  action,
  busyAction = action,
  field,
  isFinal = true,
  busy = false,
  error = null,
  disabled = false,
  onConfirm,
  onClose,
}: Props) {
  const [typed, setTyped] = useState("");
  const close = (): void => {
    if (!busy) onClose();
  };
  return (
    <Modal title={title} className="confirm-dialog" closeButton={false} onClose={close}>
      <Form busy={busy} error={error} onSubmit={() => onConfirm(typed)}>
        <div className="grid gap-16 muted">{children}</div>
        {field && (
          <TextField
            ref={takeFocus}
            name="typed"
            label={field.label ?? ""}
            aria-label={field.label ? undefined : (field.placeholder ?? title)}
            placeholder={field.placeholder}
            type={field.type ?? "text"}
            autoComplete={field.type === "password" ? "current-password" : "off"}
            value={typed}
            onText={setTyped}
          />
        )}
        <FormErrorText />
        <div className="modal-actions">
          {/* Who answers without reading changes nothing. */}
          <button
            type="button"
            className="btn-ghost"
            ref={field ? undefined : takeFocus}
            aria-disabled={busy || undefined}
            onClick={close}
          >
            Отмена
          </button>
          <SubmitButton
            className={isFinal ? "btn-danger" : "btn"}
            disabled={disabled || (field && !isTyped(field, typed))}
          >
            {busy ? busyAction : action}
          </SubmitButton>
        </div>
      </Form>
    </Modal>
  );
}

function isTyped({ expected }: ConfirmField, typed: string): boolean {
  return typed.trim() !== "" && (expected === undefined || typed.trim() === expected.trim());
}
