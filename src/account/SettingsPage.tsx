/*
 * Renders the settings page: a frame with the list of sections beside the body of the one that is
 * shown. The page makes one settings object per mount and hands it down through a context, so the
 * section bodies take no props. The section follows the address when a link names one, and
 * otherwise stays what was last chosen in the list.
 */
import { startTransition, useContext, useLayoutEffect, useState } from "react";
import type { ReactNode } from "react";
import { useLocation, useSearchParams } from "react-router";
import { AuthContext } from "../core/session/AuthProvider";
import { SettingsFrame } from "../ui/settings/SettingsFrame";
import { SettingsHeading } from "../ui/settings/SettingsHeading";
import { useVoiceStore } from "../voice/VoiceProvider";
import { AccountSettingsContext, createAccountSettings } from "./accountSettings";
import { AppearanceSection } from "./appearance/AppearanceSection";
import { OwnCard } from "./OwnCard";
import { PaymentsSection } from "./payments/PaymentsSection";
import { PrivacySection } from "./privacy/PrivacySection";
import { ProfileSection } from "./profile/ProfileSection";
import { AchievementsSection } from "./progression/AchievementsSection";
import { ProgressionSection } from "./progression/ProgressionSection";
import { findSection, SECTION_CATEGORIES } from "./sections";
import type { SectionKey } from "./sections";
import { SecuritySection } from "./security/SecuritySection";
import { VoiceSection } from "./voice-video/VoiceSection";
import "./account.css";

/**
 * The record type asks for a body under each SectionKey, so a key added without one fails to
 * compile.
 */
const BODIES: Readonly<Record<SectionKey, () => ReactNode>> = {
  progression: ProgressionSection,
  profile: ProfileSection,
  payments: PaymentsSection,
  achievements: AchievementsSection,
  privacy: PrivacySection,
  security: SecuritySection,
  appearance: AppearanceSection,
  voice: VoiceSection,
};

/** The signed-in user's own settings: one section at a time beside the list of them. */
export default function SettingsPage() {
  const session = useContext(AuthContext)!;
  const voice = useVoiceStore();
  // The initializer runs for the mount alone. A plain call here would build fresh stores on each
  // render and lose what was typed.
  const [settings] = useState(() => createAccountSettings(session, voice));
  const { section, visit, choose } = useShownSection();
  // Before the first paint: the fields take their texts from the account.
  useLayoutEffect(() => settings.start(), [settings]);

  const { key, label, icon, note, subtitle } = section;
  const Body = BODIES[key];
  return (
    <main className="page-shell account-page">
      <AccountSettingsContext value={settings}>
        <SettingsFrame
          label="Разделы настроек"
          groups={SECTION_CATEGORIES}
          active={key}
          onChoose={choose}
          narrow="above"
          visit={visit}
          head={<OwnCard />}
        >
          <SettingsHeading icon={icon} eyebrow="Раздел настроек" title={label} note={note} />
          <p className="account-subtitle">
            <span className="group-title">Что можно настроить</span> {subtitle}
          </p>
          <Body key={key} />
        </SettingsFrame>
      </AccountSettingsContext>
    </main>
  );
}

/** A link may name the section; from there the navigation leads on without changing the address. */
function useShownSection() {
  const { key: visit } = useLocation();
  const linked = findSection(useSearchParams()[0].get("section"));
  const [section, setSection] = useState(linked ?? findSection("profile")!);
  const [lastVisit, setLastVisit] = useState(visit);
  // Each navigation has a key of its own, even one to the same address: with voice chosen from the
  // list, following a privacy link again brings privacy back. Recording the visit makes the
  // condition false on the render that follows, which keeps this from looping. A visit that names
  // no known section leaves the shown one in place.
  if (visit !== lastVisit) {
    setLastVisit(visit);
    if (linked) setSection(linked);
  }
  return {
    section,
    visit: linked && visit,
    // A heavy section must not hold up the press on the next one.
    choose: (key: string) => startTransition(() => setSection(findSection(key)!)),
  };
}
