import type { LucideIcon } from "lucide-react";

/** One line of a floating menu. A list may hold null where a right is missing: nothing is drawn there. */
export type MenuEntry = MenuAction | MenuBranch | MenuRange | MenuRow | MenuNote;

export interface MenuAction {
  readonly label: string;
  readonly icon?: LucideIcon;
  /** In place of an icon, for what is known by its colour, like a role. */
  readonly color?: string;
  /** Can't be undone. */
  readonly isDanger?: boolean;
  readonly isDisabled?: boolean;
  /** Given where the entry is one choice of several. */
  readonly isChecked?: boolean;
  /** What it changes is seen in the menu itself. */
  readonly staysOpen?: boolean;
  /** The menu closes first, unless it stays open. */
  readonly onPress: () => void;
}

/** Opens a second menu beside the first. */
export interface MenuBranch {
  readonly label: string;
  readonly icon?: LucideIcon;
  readonly entries: readonly (Exclude<MenuEntry, MenuBranch> | null)[];
}

export interface MenuRange {
  readonly label: string;
  readonly value: number;
  readonly min: number;
  readonly max: number;
  readonly step: number;
  /** Of the buttons beside the slider, where it has some. */
  readonly buttonStep?: number;
  readonly format: (value: number) => string;
  /** The menu stays open. */
  readonly onChange: (value: number) => void;
}

/** Short entries side by side, such as emojis. */
export interface MenuRow {
  readonly row: readonly MenuAction[];
}

/** Words to read, nothing to press. */
export interface MenuNote {
  readonly note: string;
}
