import { Phone } from "lucide-react";
import { useEffect, useEffectEvent, useState } from "react";
import { useNavigate } from "react-router";
import { useStore } from "zustand";
import { pageClock } from "../core/clock";
import { connectSocket, socket } from "../core/gateway/socket";
import { Modal } from "../ui/Modal";
import { createRingtone } from "../voice/session/ringtone";
import { useVoiceStore } from "../voice/VoiceProvider";
import { incomingInvites } from "./invites/incomingInvites";
import type { GuildVoiceInviteOffer, IncomingInvites } from "./invites/incomingInvites";

/** Rings when somebody calls the user into a guild's voice channel. */
export function GuildVoiceInviteOverlay() {
  const voice = useVoiceStore();
  const navigate = useNavigate();
  const openPage = useEffectEvent((address: string) => void navigate(address));
  const [invites] = useState(() =>
    incomingInvites({ gateway: socket, connectGateway: connectSocket, voice, clock: pageClock }),
  );
  useEffect(() => invites.follow((address) => openPage(address)), [invites]);
  const invite = useStore(invites.state, (now) =>
    now.desktopInviteCallId === null ? now.invite : null,
  );
  return invite && <IncomingCall key={invite.callId} invite={invite} invites={invites} />;
}

function IncomingCall({
  invite,
  invites,
}: {
  invite: GuildVoiceInviteOffer;
  invites: IncomingInvites;
}) {
  useEffect(() => {
    const ringtone = createRingtone();
    return () => ringtone?.stop();
  }, []);
  return (
    // Only an answer closes it.
    <Modal title="Входящий звонок" closeOnEscape={false} onClose={() => {}}>
      <div>
        <p>Сервер: {invite.guildName || "Сервер"}</p>
        <p className="muted">Голосовой канал: #{invite.channelName || "канал"}</p>
      </div>
      <div className="modal-actions">
        <button type="button" className="btn-ghost" onClick={() => invites.rejectInvite()}>
          Отклонить
        </button>
        <button type="button" className="btn" onClick={invites.acceptInvite}>
          <Phone aria-hidden size={18} strokeWidth={1.75} />
          Принять
        </button>
      </div>
    </Modal>
  );
}
