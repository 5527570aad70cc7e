/*
 * Shows a ringing window while there is an invitation into a guild's voice channel, with a
 * ringtone for as long as it is open. The invites object takes in the gateway, the voice store and
 * the clock and keeps the state; the components only follow it and pass on the answer.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { useNavigate } from "react-router";
import { useStore } from "zustand";
import { pageClock } from "../core/clock";
import { socket } from "../core/gateway/socket";
import { Avatar } from "../ui/Avatar";
import { createRingtone } from "../voice/session/sound/ringtone";
import { RingingWindow } from "../voice/stage/RingingWindow";
import { useVoiceStore } from "../voice/VoiceProvider";
import { incomingInvites } from "./invites/incomingInvites";
import type { GuildVoiceInviteOffer, IncomingInvites } from "./invites/incomingInvites";

/** Rings when somebody calls the user into a guild's voice channel. */
export function GuildVoiceInviteOverlay() {
  const voice = useVoiceStore();
  const navigate = useNavigate();
  // Reaches the current navigate without being a dependency, so a new one does not make the effect
  // follow anew.
  const openPage = useEffectEvent((address: string) => void navigate(address));
  // Made once per mount, as the state must outlive renders.
  const [invites] = useState(() => incomingInvites({ gateway: socket, voice, clock: pageClock }));
  useEffect(() => invites.follow((address) => openPage(address)), [invites]);
  // With a desktop invite set, nothing is drawn and hence nothing rings here.
  const invite = useStore(invites.state, (now) =>
    now.desktopInviteCallId === null ? now.invite : null,
  );
  // The key makes another call a new window, whose ringtone starts afresh.
  return invite && <Invitation key={invite.callId} invite={invite} invites={invites} />;
}

function Invitation({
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
  const { guildName, channelName } = invite;
  return (
    <RingingWindow
      title="Входящий звонок"
      face={<Avatar name={guildName} fallback="С" />}
      name={`Сервер: ${guildName || "Сервер"}`}
      note={`Голосовой канал: #${channelName || "канал"}`}
      onAccept={invites.acceptInvite}
      onReject={() => invites.rejectInvite()}
    />
  );
}
