import { formatDisplayName } from "../people/userTag";
import { toId, userOf } from "../recordFields";
import type { IdLike } from "../recordFields";
import type { Dialog, Id, UserSummary } from "../records";

/** Who takes part in a dialog, whether it is a group, and its title. */

type People = Pick<Dialog, "isGroup" | "participants">;
type Titled = People & Pick<Dialog, "name">;

/** Everybody in the dialog, the user included. */
export function getDialogParticipants(
  dialog: Pick<Dialog, "participants"> | null | undefined,
): UserSummary[] {
  return Array.isArray(dialog?.participants) ? dialog.participants.map(userOf) : [];
}

/** Some records of groups lack `isGroup`. Then the participants decide. */
export function isLikelyGroupDialog(
  dialog: People | null | undefined,
  currentUserId: IdLike,
): boolean {
  const people = getDialogParticipants(dialog);
  if (dialog?.isGroup || people.length > 2) return true;
  const userId = toId(currentUserId);
  return userId !== null && people.length === 2 && !people.some(({ id }) => toId(id) === userId);
}

/** The other person of a one-to-one dialog. */
export function getDirectDialogPeer(
  dialog: People | null | undefined,
  currentUserId: IdLike,
): UserSummary | null {
  const userId = toId(currentUserId);
  const people = getDialogParticipants(dialog);
  if (userId === null || dialog?.isGroup || people.length !== 2) return null;
  const others = people.filter(({ id }) => toId(id) !== userId);
  return others.length === 1 ? others[0]! : null;
}

export function buildGroupDialogTitle(dialog: Titled | null | undefined): string {
  return dialog?.name?.trim() || namesOf(getDialogParticipants(dialog)) || "Групповой чат";
}

/** The title where dialogs of both kinds stand in one list. */
export function buildDialogTitle(dialog: Titled | null | undefined, currentUserId: IdLike): string {
  if (isLikelyGroupDialog(dialog, currentUserId)) return buildGroupDialogTitle(dialog);
  const userId = toId(currentUserId);
  const others = getDialogParticipants(dialog).filter(({ id }) => toId(id) !== userId);
  if (others.length === 0) return "Диалог";
  return others.length === 1 ? namesOf(others) : `Диалог: ${namesOf(others)}`;
}

function namesOf(people: readonly UserSummary[]): string {
  return people.map((user) => formatDisplayName(user)).join(", ");
}

/** Both parts keep the order of the list. */
export function splitDialogsByKind<D extends People>(
  dialogs: readonly D[],
  currentUserId: IdLike,
): { direct: D[]; group: D[] } {
  const isGroup = (dialog: D): boolean => isLikelyGroupDialog(dialog, currentUserId);
  return {
    direct: dialogs.filter((dialog) => !isGroup(dialog)),
    group: dialogs.filter(isGroup),
  };
}

/** From the id of the other person to the id of the one-to-one dialog. */
export function buildDirectDialogMap(
  dialogs: readonly (People & Pick<Dialog, "id">)[],
  currentUserId: IdLike,
): ReadonlyMap<Id, Id> {
  const dialogIds = new Map<Id, Id>();
  for (const dialog of dialogs) {
    const peerId = toId(getDirectDialogPeer(dialog, currentUserId)?.id);
    if (peerId !== null) dialogIds.set(peerId, dialog.id);
  }
  return dialogIds;
}
