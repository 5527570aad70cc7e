/*
 * Shows one contact with a button to call and a button to write. Both end on the page of the
 * dialog with that person, whose id comes from the contact or from openDialog. When openDialog
 * gives null, nobody is called and the page stays.
 */
import { MessagesSquare, Phone } from "lucide-react";
import { useNavigate } from "react-router";
import { useDmCall } from "../../calls/dmCallContext";
import { formatDisplayName } from "../../core/people/userTag";
import type { Id } from "../../core/records";
import { Avatar } from "../../ui/Avatar";
import { IconButton } from "../../ui/IconButton";
import { OnlineDot } from "../../ui/people/OnlineDot";
import { UserName } from "../../ui/people/UserName";
import type { RecentContact } from "./recentContacts";

interface Props {
  contact: RecentContact;
  openDialog: (userId: Id) => Promise<Id | null>;
  /** The dialog with him is being opened. */
  busy: boolean;
}

/** One person, and the ways to reach him. */
export function ContactPill({ contact: { user, dialogId }, openDialog, busy }: Props) {
  const name = formatDisplayName(user);
  const startOutgoingCall = useDmCall((call) => call.startOutgoingCall);
  const navigate = useNavigate();

  async function write(): Promise<void> {
    // A known dialog is opened without asking. Friends without one have null here, and openDialog
    // has to provide the id.
    const id = dialogId ?? (await openDialog(user.id));
    if (id !== null) await navigate(`/dm/${id}`);
  }

  async function call(): Promise<void> {
    const id = await openDialog(user.id);
    if (id === null) return;
    // Not awaited, so the dialog's page opens while the call is still being set up.
    void startOutgoingCall("audio", id);
    await navigate(`/dm/${id}`);
  }

  // Unlike disabled, aria-disabled doesn't take the focus away from a button that was just
  // pressed. When nothing is being opened, undefined leaves the attribute out instead of writing
  // "false".
  const waiting = { type: "button", "aria-disabled": busy || undefined } as const;
  return (
    <li className="home-contact">
      <Avatar image={user.avatar} name={user.username}>
        <OnlineDot userId={user.id} status={user.status} />
      </Avatar>
      <UserName user={user} />
      <div className="home-contact-ways">
        <IconButton
          icon={Phone}
          label="Позвонить"
          {...waiting}
          aria-label={`Позвонить: ${name}`}
          onClick={() => void call()}
        />
        <IconButton
          icon={MessagesSquare}
          label="Открыть чат"
          {...waiting}
          aria-label={`Открыть чат: ${name}`}
          onClick={() => void write()}
        />
      </div>
    </li>
  );
}
