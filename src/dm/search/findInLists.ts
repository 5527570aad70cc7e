/*
 * Turns friends, dialogs and messages into search results of one shape. Names are matched at once
 * from the lists at hand, while messages are handed in by the caller one dialog at a time. The
 * term must already be in lower case, because only the searched text is lowered here: "ANN" would
 * not find "Anna".
 */
import {
  buildDialogTitle,
  buildDirectDialogMap,
  buildGroupDialogTitle,
  isLikelyGroupDialog,
} from "../../core/dialogs/dialogPeople";
import { formatDisplayName } from "../../core/people/userTag";
import type { Dialog, DmMessage, Id, UserSummary } from "../../core/records";
import { buildSnippet, findMessageMatch } from "./messageMatch";

export interface DialogSearchResult {
  kind: "user" | "group" | "message";
  title: string;
  snippet: string;
  /** Null for a friend with whom there is no dialog yet. */
  dialogId: Id | null;
  /**
   * Set for friends only; groups and messages are reached through dialogId.
   */
  userId: Id | null;
}

/** What is searched, and for whom. */
export interface SearchedLists {
  friends: readonly UserSummary[];
  dialogs: readonly Dialog[];
  userId: Id | null;
}

/** The friends and the groups whose names hold the words. */
export function namesWith(term: string, { friends, dialogs, userId }: SearchedLists) {
  // Built once, so that each friend's dialog is a lookup by friend id and not another pass over
  // the dialogs.
  const dialogIds = buildDirectDialogMap(dialogs, userId);
  const people = friends
    .filter(({ username }) => username?.toLowerCase().includes(term))
    .map((friend): DialogSearchResult => ({
      kind: "user",
      title: formatDisplayName(friend),
      snippet: "Совпадение по имени пользователя",
      dialogId: dialogIds.get(friend.id) ?? null,
      userId: friend.id,
    }));
  const groups = dialogs
    .filter((dialog) => isLikelyGroupDialog(dialog, userId))
    .filter((dialog) => buildGroupDialogTitle(dialog).toLowerCase().includes(term))
    .map((dialog): DialogSearchResult => ({
      kind: "group",
      title: buildGroupDialogTitle(dialog),
      snippet: "Совпадение по названию чата",
      dialogId: dialog.id,
      userId: null,
    }));
  return [...people, ...groups];
}

/** The dialog, if one of these messages holds the words. */
export function messageWith(
  term: string,
  messages: readonly DmMessage[],
  dialog: Dialog,
  userId: Id | null,
): DialogSearchResult | null {
  // One match is enough: a dialog gives a single message result, however many of its messages hold
  // the words.
  const match = findMessageMatch(messages, term);
  return match
    ? {
        kind: "message",
        title: buildDialogTitle(dialog, userId),
        snippet: buildSnippet(match.content, term),
        dialogId: dialog.id,
        userId: null,
      }
    : null;
}
