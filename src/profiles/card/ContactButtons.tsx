/*
 * Offers to write to a person or to call him from the profile card. Both ways first ask openDialog
 * for the direct dialog and go on only with its id. A null id ends the action with the card still
 * open, so that the error text below the buttons can be read. The two buttons share one busy state
 * and one error, as they share the hook.
 */
import { MessagesSquare, Phone } from "lucide-react";
import { useDmCall } from "../../calls/dmCallContext";
import type { Id } from "../../core/records";
import { useDirectDialog } from "../../ui/people/useDirectDialog";
import { ErrorText } from "../../ui/states/ErrorText";
import { useGoTo } from "../../ui/useGoTo";

interface Props {
  /** Null for the user himself, who is neither written to nor called. */
  userId: Id | null;
  onClose: () => void;
}

export function ContactButtons({ userId, onClose }: Props) {
  // One hook serves both buttons, so opening a dialog for either marks both as busy.
  const { busy, error, openDialog } = useDirectDialog();
  const startOutgoingCall = useDmCall((call) => call.startOutgoingCall);
  const goTo = useGoTo();
  // Not disabled while busy: the keyboard stays where it is.
  const state = { disabled: userId === null, "aria-disabled": busy || undefined };

  async function write(id: Id): Promise<void> {
    const dialogId = await openDialog(id);
    // Closing the card here would take the error text away with it.
    if (dialogId === null) return;
    onClose();
    await goTo(`/dm/${dialogId}`);
  }

  async function call(id: Id): Promise<void> {
    const dialogId = await openDialog(id);
    if (dialogId === null) return;
    // The call is started and not awaited, so the card closes without waiting for the call to be
    // set up.
    void startOutgoingCall("audio", dialogId);
    onClose();
  }

  return (
    <>
      <button
        type="button"
        className="btn-ghost"
        {...state}
        onClick={() => userId && void write(userId)}
      >
        <MessagesSquare aria-hidden size={18} strokeWidth={1.75} />
        Личные сообщения
      </button>
      <button
        type="button"
        className="btn-ghost"
        {...state}
        onClick={() => userId && void call(userId)}
      >
        <Phone aria-hidden size={18} strokeWidth={1.75} />
        Позвонить
      </button>
      <ErrorText>{error}</ErrorText>
    </>
  );
}
