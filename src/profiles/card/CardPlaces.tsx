/*
 * Draws the two lines of a profile card that say where a person is: the game being played and the
 * voice channel. Each part returns null when it has nothing to show, so a caller may render both
 * without checking first. CardVoice keeps the two names for its text and passes the rest of its
 * props on to JoinButton. That button compares the channel with the one in the voice store, and a
 * press navigates there and closes the card.
 */
import { Gamepad2, Volume2 } from "lucide-react";
import { useNavigate } from "react-router";
import { useActivity, useEffectiveStatus } from "../../core/presence/OnlineProvider";
import { toId } from "../../core/recordFields";
import type { UserProfile } from "../../core/records";
import { pickVoiceChannel } from "../../guild-voice/pendingVoiceJoin";
import { PlayedGame } from "../../ui/people/PlayedGame";
import type { OpenProfile } from "../../ui/people/userProfileContext";
import { useVoice } from "../../voice/VoiceProvider";

/** The game that the person plays. */
export function CardActivity({ person }: { person: Partial<UserProfile> }) {
  // Both hooks run before the early return, since React needs the same hooks in the same order on
  // each render.
  const status = useEffectiveStatus(person.id, person.status);
  const activity = useActivity(person.id);
  // An activity may still be known for somebody who counts as offline; the status wins and the
  // line is left out.
  if (!activity?.name || status === "offline") return null;
  return (
    <p className="profile-card-place">
      <Gamepad2 aria-hidden size={18} strokeWidth={1.75} />
      <PlayedGame activity={activity} />
    </p>
  );
}

interface VoiceProps extends Pick<
  OpenProfile,
  "guildId" | "guildName" | "voiceChannelId" | "voiceChannelName"
> {
  onClose: () => void;
}

/** The voice channel that the person sits in, and the way there. */
export function CardVoice({ voiceChannelName, guildName, ...place }: VoiceProps) {
  // The name alone decides whether the line appears. Without a guild name the text falls back to
  // the general wording.
  if (!voiceChannelName) return null;
  const where = guildName ? `В голосовом канале сервера ${guildName}` : "В голосовом канале";
  return (
    <div className="profile-card-place is-voice">
      <Volume2 aria-hidden size={18} strokeWidth={1.75} />
      <span>
        {where}: {voiceChannelName}
      </span>
      <JoinButton {...place} />
    </div>
  );
}

function JoinButton({
  guildId,
  voiceChannelId,
  onClose,
}: Pick<VoiceProps, "guildId" | "voiceChannelId" | "onClose">) {
  // Both ids go through toId before they are compared, so that they have the same form on either
  // side.
  const channelId = toId(voiceChannelId);
  // The same channel is not enough: until the voice is connected the button stays enabled.
  const isThere = useVoice(
    ({ voiceChannel, voiceConnected }) => voiceConnected && toId(voiceChannel?.id) === channelId,
  );
  const navigate = useNavigate();
  // Without both ids there is nowhere to go, so the line keeps its text and loses only the button.
  // The check stands below the hooks, which must not be skipped.
  if (channelId === null || guildId === null) return null;

  function join(): void {
    // The assertions repeat the check above, because TypeScript does not carry narrowing into a
    // hoisted function. The navigation is not awaited, so the card closes at once.
    void navigate(pickVoiceChannel(guildId!, channelId!));
    onClose();
  }
  return (
    <button
      type="button"
      className="btn btn-small"
      title="Подключиться к голосовому каналу"
      disabled={isThere}
      onClick={join}
    >
      <span className="profile-card-pulse" aria-hidden />
      Подключиться
    </button>
  );
}
