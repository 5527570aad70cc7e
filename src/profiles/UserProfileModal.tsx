/*
 * Draws the profile card in a modal. The subject it was opened with seeds a store, whose person,
 * totals and awards then feed the card's sections. For the signed-in user, the session's record
 * and mood take precedence over what the store holds, and editing replaces the friend buttons. The
 * guild details only pass through: they decide whether roles and awards show and what the voice
 * section is given.
 */
import { Pencil, X } from "lucide-react";
import { useEffect, useId, useMemo } from "react";
import type { CSSProperties } from "react";
import { useNavigate } from "react-router";
import { useStore } from "zustand";
import { resolveMediaUrl } from "../core/people/mediaUrl";
import { useMood } from "../core/people/MoodProvider";
import { toId, userOf } from "../core/recordFields";
import type { UserProfile, UserSummary } from "../core/records";
import { useAuth } from "../core/session/AuthProvider";
import { MOOD_PRESETS, moodOf } from "../core/session/moods";
import { IconButton } from "../ui/IconButton";
import { Modal } from "../ui/Modal";
import { getProfileEffectThemeClass, hasProfileEffect } from "../ui/people/profileEffects";
import type { OpenProfile } from "../ui/people/userProfileContext";
import { CardEffect } from "./card/CardEffect";
import { CardAwards, CardRoles } from "./card/CardGuild";
import { CardHead } from "./card/CardHead";
import { CardActivity, CardVoice } from "./card/CardPlaces";
import { CardTotals } from "./card/CardTotals";
import { ContactButtons } from "./card/ContactButtons";
import { FriendButtons } from "./card/FriendButtons";
import { OthersPresence } from "./card/OthersPresence";
import { OwnPresence } from "./card/OwnPresence";
import { resolveMoodTint } from "./moodTint";
import { createProfile } from "./profileStore";
import "./UserProfileModal.css";

export interface ProfileCardProps extends OpenProfile {
  onClose: () => void;
}

/** Everything about one person, and what can be done together. */
export function UserProfileModal({ user, onClose, ...place }: ProfileCardProps) {
  // Null both outside a guild and in one that isn't PRO; it goes to the store and also hides the
  // awards section below.
  const awardsGuildId = place.guildIsPro ? place.guildId : null;
  // The store lives as long as the same `user` object and guild do. A caller that passes a new
  // object for the same person gets a new store, and with it a new read.
  const profile = useMemo(
    () => createProfile(userOf(user as UserSummary), awardsGuildId),
    [user, awardsGuildId],
  );
  useEffect(() => profile.getState().read(), [profile]);
  const { person: record, totals, awards } = useStore(profile);

  const userId = toId(record.id);
  // Null for anybody else, so it serves both as the record and as the test for one's own card.
  // Both ids go through `toId`, as one may be a string and the other a number.
  const own = useAuth((auth) => (toId(auth.user?.id) === userId ? auth.user : null));
  const ownMood = useMood(moodOf);
  // The session's fields come last and win, so a change to one's own profile shows here without
  // another read.
  const person: Partial<UserProfile> = own ? { ...record, ...own } : record;
  // Without a mood of its own the card takes the first preset, so the parts below can count on
  // one.
  const mood = (own ? ownMood : person.mood) ?? MOOD_PRESETS[0]!;
  // Ties the modal's label to the name that `CardHead` draws.
  const nameId = useId();

  return (
    <Modal className="profile-card" labelledBy={nameId} onClose={onClose}>
      <IconButton
        icon={X}
        label="Закрыть"
        size={20}
        className="profile-card-close"
        onClick={onClose}
      />
      <article
        className={`profile-card-sheet ${getProfileEffectThemeClass(person.activeProfileEffect)}`}
        style={styleOf(person, resolveMoodTint(mood))}
      >
        {hasProfileEffect(person.activeProfileEffect) && <CardEffect />}
        <div className="profile-card-cover" />
        <CardHead person={person} mood={mood} nameId={nameId} />
        {own ? <OwnPresence /> : <OthersPresence person={person} mood={mood} />}
        <CardActivity person={person} />
        <CardVoice {...place} onClose={onClose} />
        <div className="profile-card-actions">
          {own && <EditButton onClose={onClose} />}
          {!own && userId !== null && (
            <FriendButtons key={userId} userId={userId} username={person.username ?? ""} />
          )}
          <ContactButtons userId={own ? null : userId} onClose={onClose} />
        </div>
        {!place.hideRoles && place.roles.length > 0 && <CardRoles roles={place.roles} />}
        {awardsGuildId !== null && <CardAwards {...awards} guildName={place.guildName} />}
        <CardTotals person={person} totals={totals} />
      </article>
    </Modal>
  );
}

function EditButton({ onClose }: { onClose: () => void }) {
  const navigate = useNavigate();
  return (
    <button
      type="button"
      className="btn-ghost"
      onClick={() => {
        onClose();
        void navigate("/settings");
      }}
    >
      <Pencil aria-hidden size={18} strokeWidth={1.75} />
      Редактировать профиль
    </button>
  );
}

function styleOf({ cover }: Partial<UserProfile>, tint: string): CSSProperties {
  // `JSON.stringify` quotes and escapes the address, so a bracket, space or quote in it can't end
  // the `url(...)` early. Without a cover the property is left out altogether. The cast is needed
  // because `CSSProperties` doesn't know custom properties.
  const address = resolveMediaUrl(cover);
  return {
    "--profile-tint": tint,
    "--profile-cover": address ? `url(${JSON.stringify(address)})` : undefined,
  } as CSSProperties;
}
