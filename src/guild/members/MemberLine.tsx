/*
 * Draws one member's row from his record and from what changes while he is listed: presence,
 * activity and speech. The row carries out no moderation itself: a click opens the profile, and
 * the menu gesture goes up to the parent together with the whole row. What he plays is a component
 * of its own, mounted only while he isn't offline.
 */
import { Gamepad2, Volume2 } from "lucide-react";
import { useStore } from "zustand";
import { resolveMediaUrl } from "../../core/people/mediaUrl";
import { formatDisplayName } from "../../core/people/userTag";
import { useActivity, useEffectiveStatus } from "../../core/presence/OnlineProvider";
import { userImageOf } from "../../core/recordFields";
import type { Id } from "../../core/records";
import { MemberListItem } from "../../ui/people/MemberListItem";
import { PlayedGame } from "../../ui/people/PlayedGame";
import { getProfileEffectMemberVariant } from "../../ui/people/profileEffects";
import { useEffectKey } from "../../ui/people/UserName";
import type { MenuGesture } from "../../ui/menu/useMenu";
import { useVoice } from "../../voice/VoiceProvider";
import { AuthorName } from "../channel/AuthorName";
import { useGuildPage } from "../page/guildPageContext";
import type { ListedMember } from "./memberOrder";
import { useMemberProfile } from "./useMemberProfile";

interface Props {
  row: ListedMember;
  onMenu: (gesture: MenuGesture, row: ListedMember) => void;
}

/** One member: a press opens his card, the right button what a moderator can do. */
export function MemberLine({ row, onMenu }: Props) {
  const { userId, member } = row;
  const { user, mutedUntil, deafenedUntil } = member;
  const name = formatDisplayName(user);
  const openProfile = useMemberProfile();
  // The list sorts people into its sections by the same two things, live presence for the id and
  // the status in the record.
  const status = useEffectiveStatus(userId, user.status);
  const effectKey = useEffectKey(user);
  const isSpeaking = useIsSpeaking(userId);
  return (
    <MemberListItem
      avatarUrl={resolveMediaUrl(userImageOf(user))}
      avatarAlt={name}
      avatarFallback={name}
      status={status}
      variant={getProfileEffectMemberVariant(effectKey)}
      glowRing
      speaking={isSpeaking}
      onClick={() => openProfile(userId)}
      onContextMenu={(event) => onMenu(event, row)}
    >
      <span className="member-name" title={name}>
        <AuthorName user={user} interactive={false} />
        {isSpeaking && <Volume2 aria-label="Говорит" size={14} strokeWidth={2} />}
        {mutedUntil && <small>(мут)</small>}
        {deafenedUntil && <small>(звук выкл.)</small>}
      </span>
      {status !== "offline" && <Activity userId={userId} />}
    </MemberListItem>
  );
}

function Activity({ userId }: { userId: Id }) {
  // Without a name the result is undefined or an empty string, and React draws nothing for either.
  const activity = useActivity(userId);
  return (
    activity?.name && (
      <span className="member-activity">
        <Gamepad2 aria-hidden size={14} strokeWidth={1.75} />
        <PlayedGame activity={activity} />
      </span>
    )
  );
}

/** Only in the open voice channel one sees who speaks. */
function useIsSpeaking(userId: Id): boolean {
  const { guild } = useGuildPage();
  // The selector gives a boolean, so the row is drawn anew when the answer flips and not at every
  // change of the guild store.
  const isVoiceOpen = useStore(guild, ({ activeChannel }) => activeChannel?.type === "voice");
  const isSpeaking = useVoice(({ voiceSpeakingIds }) => voiceSpeakingIds.has(userId));
  // Both values are read before they are joined. Hooks have to run in the same order at every
  // render, and with the second one behind `&&` it would be skipped outside a voice channel.
  return isVoiceOpen && isSpeaking;
}
