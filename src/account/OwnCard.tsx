/*
 * Shows the head of the account settings: a heading, the user's picture with name and address, and
 * the progress to the next level. OwnCard only arranges the parts, and each of them subscribes to
 * what it shows. OwnFace combines the session with the picture being edited in the profile
 * settings, while OwnLevel takes its numbers ready-made from useOwnExperience.
 */
import { Power } from "lucide-react";
import type { CSSProperties } from "react";
import { useStore } from "zustand";
import { formatDisplayName } from "../core/people/userTag";
import { userImageOf } from "../core/recordFields";
import { useAuth } from "../core/session/AuthProvider";
import { Avatar } from "../ui/Avatar";
import { LevelRing } from "../ui/people/LevelRing";
import { SettingsHeading } from "../ui/settings/SettingsHeading";
import { PHONE_LAYOUT, useMediaQuery } from "../ui/useMediaQuery";
import { useAccountSettings } from "./accountSettings";
import { useOwnExperience } from "./ownExperience";

/** Above the sections: whose settings these are, and how far the next level is. */
export function OwnCard() {
  return (
    <>
      <SettingsHeading
        level={1}
        eyebrow="Настройки аккаунта"
        title="Управление профилем"
        note="Все ключевые параметры аккаунта, безопасности, внешнего вида и устройств в одном месте."
      />
      <div className="raised account-own">
        <OwnFace />
        <OwnLevel />
      </div>
    </>
  );
}

function OwnFace() {
  const username = useAuth((auth) => formatDisplayName(auth.user));
  // `||` also catches an empty address, which `??` would let through and show as a blank line.
  const email = useAuth((auth) => auth.user?.email) || "Email не указан";
  // Without a user this gives null or undefined, and Avatar is left with the name and its
  // fallback.
  const image = useAuth((auth) => auth.user && userImageOf(auth.user));
  const isPhone = useMediaQuery(PHONE_LAYOUT);
  // The preview lives in the profile store, not in the session. It wins over the saved image
  // below, so a newly chosen picture shows here before the session knows of it.
  const preview = useStore(useAccountSettings().profile, ({ avatarPreview }) => avatarPreview);
  return (
    <div className="account-own-face">
      <Avatar image={preview || image} name={username} fallback="U" />
      <div className="grow">
        <p className="truncate account-own-name">{username}</p>
        <p className="truncate caption">{email}</p>
      </div>
      {isPhone && <SignOutButton />}
    </div>
  );
}

/** Wider windows have it in the taskbar. */
function SignOutButton() {
  // Selecting the function alone keeps the button from rendering again when other parts of the
  // session change. `void` in the handler drops the result of the call, so nothing here waits for
  // the signing out or handles its failure.
  const logout = useAuth((auth) => auth.logout);
  return (
    <button type="button" className="btn-ghost btn-small" onClick={() => void logout()}>
      <Power aria-hidden size={18} strokeWidth={1.75} />
      Выйти
    </button>
  );
}

function OwnLevel() {
  // percent runs on a scale of 100. The ring and the text take it as it is, but the style of the
  // bar needs a fraction: 45 becomes 0.45.
  const { level, percent, inLevel, required } = useOwnExperience();
  return (
    <div className="account-own-level">
      <LevelRing level={level} percent={percent} label={`Уровень ${level}`} />
      <div className="grow">
        <p className="account-own-points tabular">
          <span>
            {inLevel} / {required} XP
          </span>
          <span>{percent}%</span>
        </p>
        <div className="progress" style={{ "--progress": percent / 100 } as CSSProperties} />
      </div>
    </div>
  );
}
