import type { LucideIcon } from "lucide-react";

/** One line of the navigation. */
export interface SettingsEntry {
  readonly key: string;
  readonly label: string;
  readonly icon: LucideIcon;
  /** What is to be found there, in a second line. */
  readonly note?: string;
  /** How many things wait there. */
  readonly badge?: number;
  /** Entries that fly out beside this one, which itself leads to the first of them. */
  readonly children?: readonly SettingsEntry[];
}

export interface SettingsGroup {
  readonly title?: string;
  readonly entries: readonly SettingsEntry[];
}
