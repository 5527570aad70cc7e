import { MessagesSquare, Phone } from "lucide-react";
import { useNavigate } from "react-router";
import { useDmCall } from "../../calls/DmCallProvider";
import { useEffectiveStatus } from "../../core/presence/OnlineProvider";
import type { Id } from "../../core/records";
import { Avatar } from "../../ui/Avatar";
import { UserName } from "../../ui/people/UserName";
import type { RecentContact } from "./recentContacts";

interface Props {
  contact: RecentContact;
  openDialog: (userId: Id) => Promise<Id | null>;
  /** A dialog is being opened. */
  busy: boolean;
}

/** One person, and the ways to reach him. */
export function ContactPill({ contact: { user, dialogId }, openDialog, busy }: Props) {
  const status = useEffectiveStatus(user.id, user.status);
  const startOutgoingCall = useDmCall((call) => call.startOutgoingCall);
  const navigate = useNavigate();

  async function write(): Promise<void> {
    const id = dialogId ?? (await openDialog(user.id));
    if (id !== null) await navigate(`/dm/${id}`);
  }

  async function call(): Promise<void> {
    const id = await openDialog(user.id);
    if (id === null) return;
    void startOutgoingCall("audio", id);
    await navigate(`/dm/${id}`);
  }

  const waiting = { type: "button", "aria-disabled": busy || undefined } as const;
  return (
    <li className="home-contact">
      <Avatar image={user.avatar} name={user.username}>
        <span className={`status-dot is-${status}`} />
      </Avatar>
      <UserName user={user} />
      <div className="home-contact-ways">
        <button
          {...waiting}
          className="btn-icon"
          title="Позвонить"
          aria-label={`Позвонить: ${user.username}`}
          onClick={() => void call()}
        >
          <Phone aria-hidden size={18} strokeWidth={1.75} />
        </button>
        <button
          {...waiting}
          className="btn-icon"
          title="Открыть чат"
          aria-label={`Открыть чат: ${user.username}`}
          onClick={() => void write()}
        >
          <MessagesSquare aria-hidden size={18} strokeWidth={1.75} />
        </button>
      </div>
    </li>
  );
}
