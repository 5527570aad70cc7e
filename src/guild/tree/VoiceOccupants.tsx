import { MicOff, Volume2, VolumeX } from "lucide-react";
import { memo } from "react";
import { useStore } from "zustand";
import { shownName } from "../../core/people/shownName";
import { toId, userImageOf } from "../../core/recordFields";
import type { Id } from "../../core/records";
import { useAuth } from "../../core/session/AuthProvider";
import { Avatar } from "../../ui/Avatar";
import { useMenu } from "../../ui/menu/useMenu";
import { useCallUi } from "../../voice/CallUiProvider";
import { useVoice } from "../../voice/VoiceProvider";
import { useGuildPage } from "../page/guildPageContext";
import type { VoiceOccupant } from "../page/guildState";
import { useOccupants } from "./occupants";
import type { TreeDrag } from "./useTreeDrag";
import { VoiceMemberMenu } from "./VoiceMemberMenu";

interface Props {
  channelId: Id;
  drag: TreeDrag;
}

/** The people in a voice channel, below its row. */
export function VoiceOccupants({ channelId, drag }: Props) {
  const occupants = useOccupants(channelId);
  if (occupants.length === 0) return null;
  return (
    <ul className="voice-occupants">
      {occupants.map((occupant) => (
        <li key={occupant.userId}>
          <Occupant {...{ occupant, channelId, drag }} />
        </li>
      ))}
    </ul>
  );
}

/**
 * He can be dragged into another channel; a press opens what can be done with him. Drawn anew only when he himself
 * changes: with push-to-talk somebody does with every sentence.
 */
const Occupant = memo(function Occupant({
  occupant,
  channelId,
  drag,
}: Props & { occupant: VoiceOccupant }) {
  const { userId, muted } = occupant;
  const { maps, gates } = useGuildPage();
  const user = useStore(maps, ({ memberByUserId }) => memberByUserId.get(userId)?.user);
  const canMove = useStore(gates, ({ canMoveVoiceMembers }) => canMoveVoiceMembers);
  const isSpeaking = useVoice(
    ({ voiceChannel, voiceSpeakingIds }) =>
      toId(voiceChannel?.id) === channelId && voiceSpeakingIds.has(userId),
  );
  const isDeaf = useIsDeaf(occupant, channelId);
  const menu = useMenu();
  const name = shownName(user?.username) || "Пользователь";
  const states = [isSpeaking && "is-speaking", drag.isDragged({ userId }) && "is-dragged"];
  return (
    <>
      <div
        {...menu.target}
        // Not every browser lets a real one be dragged.
        // oxlint-disable-next-line jsx-a11y/prefer-tag-over-role
        role="button"
        tabIndex={0}
        aria-haspopup="menu"
        aria-expanded={menu.at !== null}
        className={["row voice-occupant", ...states.filter(Boolean)].join(" ")}
        title={name}
        onClick={menu.button.onClick}
        onKeyDown={(event) => {
          if (event.key !== "Enter" && event.key !== " ") return;
          // The same key would press the entry that gets the focus, or scroll the page.
          event.preventDefault();
          event.currentTarget.click();
        }}
        draggable={canMove}
        onDragStart={(event) => {
          menu.close();
          drag.begin(event, { userId, fromChannelId: channelId });
        }}
        onDragEnd={drag.end}
      >
        <Avatar image={user && userImageOf(user)} name={name} alt={name} />
        <span className="grow truncate" dir="auto">
          {name}
        </span>
        {muted && <MicOff aria-label="Микрофон выключен" size={14} strokeWidth={2} />}
        {isDeaf && <VolumeX aria-label="Звук отключен" size={14} strokeWidth={2} />}
        {isSpeaking && <Volume2 aria-label="Говорит" size={14} strokeWidth={2} />}
      </div>
      {menu.at && (
        <VoiceMemberMenu {...{ userId, channelId, name }} at={menu.at} onClose={menu.close} />
      )}
    </>
  );
});

/** He hears nothing, or the user doesn't want to hear him. Of his own sound the user knows first. */
function useIsDeaf({ userId, deafened, outputMuted }: VoiceOccupant, channelId: Id): boolean {
  const isUnwanted = useVoice(({ userMutes }) => userMutes[userId] === true);
  const isSelf = useAuth((auth) => toId(auth.user?.id) === userId);
  const isOwnSoundOff = useCallUi(
    ({ hud }) =>
      hud?.owner === "guild" && toId(hud.channelId) === channelId && hud.outputMuted === true,
  );
  return Boolean(deafened || outputMuted || isUnwanted || (isSelf && isOwnSoundOff));
}
