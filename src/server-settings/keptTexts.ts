import { storedDraft } from "../core/drafts";
import { toId } from "../core/recordFields";
import type { StoredPreference } from "../core/storedPreference";
import type { SettingsDependencies } from "./settingsDependencies";

/** What was typed over a text that others may change too. */
export interface KeptText {
  readonly text: string;
  /** What stood there then. */
  readonly over: string;
}

export type KeptTexts = Readonly<Record<string, KeptText>>;

/** They outlast the window, the page and the session; whatever else was changed ends with the window. */
export function keptTexts(
  { session, guildId }: Pick<SettingsDependencies, "session" | "guildId">,
  name: string,
): StoredPreference<KeptTexts> {
  const userId = toId(session.getState().user?.id);
  const draft = storedDraft<KeptTexts>({ userId, name: `${name}:${guildId}` }, (stored) =>
    Object.fromEntries(Object.entries(stored ?? {}).filter(([, kept]) => isKeptText(kept))),
  );
  return {
    ...draft,
    write(texts) {
      // With his sign-out they are gone: settings that close after it must not bring them back.
      if (toId(session.getState().user?.id) !== userId) return;
      if (Object.keys(texts).length === 0) draft.remove();
      else draft.write(texts);
    },
  };
}

function isKeptText(value: unknown): value is KeptText {
  const { text, over } = (value ?? {}) as Partial<KeptText>;
  return typeof text === "string" && typeof over === "string";
}

/** Somebody has written something newer since: that shows, and the user's own words can be put back. */
export function isOvertaken({ text, over }: KeptText, stored: string): boolean {
  return over !== stored && text !== stored;
}
