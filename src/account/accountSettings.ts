/*
 * Builds the stores behind the settings sections and gives them one common start and end. The
 * sections reach them through the context, so two parts of the page that use the same store see
 * the same state. Creating the object and starting it are separate steps: the page creates it
 * during render and calls start in a layout effect, whose cleanup is the function that start
 * returns.
 */
import { createContext, useContext } from "react";
import type { StoreApi } from "zustand";
import { getSessions } from "../core/api/accountSecurity";
import { getPaymentHistory } from "../core/api/payments";
import type { PaymentHistory } from "../core/api/payments";
import { createReading } from "../core/api/reading";
import { holdPageWhile } from "../core/holdPageWhile";
import type { AuthSession, LastSeenVisibility, TwoFactorMode } from "../core/records";
import type { AuthContextValue } from "../core/session/AuthProvider";
import type { VoiceStore } from "../voice/VoiceProvider";
import { createAccountChoice } from "./accountChoice";
import { createThemeChoice } from "./appearance/themeChoice";
import { createGameActivity } from "./privacy/gameActivity";
import { gameRequestsOf } from "./privacy/gameRequestForm";
import { createLocalPrivacy } from "./privacy/localPrivacy";
import { createEmailLetter } from "./profile/emailLetter";
import { createPasswordChange } from "./profile/passwordChange";
import { createProfileForm } from "./profile/profileForm";
import { createServerTags, createTagChoice } from "./profile/serverTags";
import { createAccountDeletion } from "./security/accountDeletion";
import { createTwoFactor } from "./security/twoFactor";
import { createCameraPreview } from "./voice-video/cameraPreview";
import { createKeyCapture } from "./voice-video/keyCapture";
import { createMicrophoneCheck } from "./voice-video/microphoneCheck";
import { createVoiceChoices } from "./voice-video/voiceChoices";

const PAYMENTS_SHOWN = 10;
/**
 * Stands until the first answer comes. Its total of 0 is not yet a fact about the account, which
 * is why the tile with the total shows a dash while loading.
 */
const NO_PAYMENTS: PaymentHistory = { items: [], total: 0 };

/**
 * All that the settings hold, by section. It lives as long as the page is open: what was typed or picked in
 * one section is still there after a look at another.
 */
export function createAccountSettings(session: StoreApi<AuthContextValue>, voice: VoiceStore) {
  // Taken from the session once; the three account choices below send their changes through it.
  const { updateProfile } = session.getState();
  // Made ahead of the object because the camera preview and the key capture work on this same
  // store. With a second one, a captured key would not show in the voice section.
  const voiceChoices = createVoiceChoices();

  const settings = {
    profile: createProfileForm(session),
    emailLetter: createEmailLetter(session),
    tags: createServerTags(),
    tag: createTagChoice(session),
    showsTag: createAccountChoice<boolean>({
      session,
      // Sends the one field that changes. The choice forgets its chosen value when this promise
      // ends and the account's value shows again, so the promise has to last until the account
      // holds the new one.
      send: (showProTag) => updateProfile({ showProTag }),
      failure: "Не удалось обновить настройку тега.",
    }),
    password: createPasswordChange(session),

    payments: createReading<PaymentHistory>({
      initial: NO_PAYMENTS,
      read: () => getPaymentHistory({ limit: PAYMENTS_SHOWN }),
      failure: "Не удалось загрузить историю платежей.",
    }),

    lastSeen: createAccountChoice<LastSeenVisibility>({
      session,
      send: (lastSeenVisibility) => updateProfile({ lastSeenVisibility }),
      failure: "Не удалось обновить настройку.",
    }),
    localPrivacy: createLocalPrivacy(),
    gameActivity: createGameActivity(),
    gameRequests: gameRequestsOf(session),

    twoFactorMode: createAccountChoice<TwoFactorMode>({
      session,
      send: (twoFactorMode) => updateProfile({ twoFactorMode }),
      failure: "Не удалось обновить настройку 2FA.",
    }),
    devices: createReading<readonly AuthSession[]>({
      initial: [],
      read: getSessions,
      failure: "Не удалось загрузить список устройств.",
    }),
    twoFactor: createTwoFactor(session),
    deletion: createAccountDeletion(session),

    theme: createThemeChoice(),

    voice: voiceChoices,
    microphone: createMicrophoneCheck(voice),
    camera: createCameraPreview(voiceChoices),
    pttKey: createKeyCapture((code) => voiceChoices.getState().change("pttKey", code)),
  };

  /** Follows the account, the devices and the stored settings until the result is called. */
  function start(): () => void {
    settings.localPrivacy.getState().writeOut();
    // Writes the theme back as it was read at creation, marks the body with it and announces it,
    // before start begins to follow other tabs.
    settings.theme.getState().apply();
    // Each entry is a function that ends something. Most come from calling start right here; the
    // key capture has no start in this list, so its stop is passed uncalled and runs when the page
    // closes.
    const ends = [
      settings.profile.getState().start(),
      settings.emailLetter.getState().start(),
      settings.gameActivity.getState().start(),
      settings.twoFactor.getState().start(),
      settings.theme.getState().start(),
      settings.voice.getState().start(),
      settings.microphone.getState().start(),
      settings.camera.getState().start(),
      settings.pttKey.getState().stop,
      holdPageWhile(settings.profile, ({ avatarFile, coverFile }) =>
        Boolean(avatarFile || coverFile),
      ),
      // Its text outlives the page, and what was said of the last request should not.
      () => settings.gameRequests.form.setState({ error: null }),
    ];
    return () => {
      for (const end of ends) end();
    };
  }

  return { ...settings, start };
}

/**
 * Derived from the factory, so a store added there reaches the sections with its type.
 */
export type AccountSettings = ReturnType<typeof createAccountSettings>;

export const AccountSettingsContext = createContext<AccountSettings | null>(null);

/** For the sections of the page. */
export function useAccountSettings(): AccountSettings {
  const settings = useContext(AccountSettingsContext);
  // The context defaults to null, so a section rendered without the provider fails here with a
  // clear message.
  if (!settings) throw new Error("A section stands outside the settings page.");
  return settings;
}
