/*
 * Draws the name, process and link of a game as controlled inputs in one form. It holds no text
 * itself: a change goes to the owner as a single field, and the new value comes back through the
 * props.
 */
import type { ReactNode } from "react";
import { Form, SubmitButton } from "../../ui/forms/Form";
import type { GameFields } from "./gamesStore";

/**
 * The keys both read the value and name the changed field, so they must be keys of GameFields; `as
 * const` lets the compiler check that.
 */
const FIELDS = [
  ["name", "Название игры"],
  ["exe", "process.exe"],
  ["steamUrl", "Ссылка Steam"],
] as const;

interface Props {
  fields: GameFields;
  onType: (fields: Partial<GameFields>) => void;
  onSubmit: () => Promise<void>;
  busy: boolean;
  /** The words on the button. */
  children: ReactNode;
  /** Beside the button. */
  aside?: ReactNode;
}

/** A game's fields in a line, with what sends them. */
export function GameInputs({ fields, onType, onSubmit, busy, children, aside }: Props) {
  return (
    <Form className="admin-line" busy={busy} onSubmit={onSubmit}>
      {FIELDS.map(([name, label]) => (
        <input
          key={name}
          className="admin-line-field"
          placeholder={label}
          aria-label={label}
          value={fields[name]}
          onChange={({ target }) => onType({ [name]: target.value })}
        />
      ))}
      <SubmitButton>{children}</SubmitButton>
      {aside}
    </Form>
  );
}
