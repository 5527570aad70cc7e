import { toIds } from "../recordFields";
import type { Id, IdReference } from "../records";

/** Whom a message mentions. */
export interface MentionFields {
  mentionEveryone?: boolean | null;
  mentionHere?: boolean | null;
  mentionUserIds?: IdReference[] | null;
  mentionRoleIds?: IdReference[] | null;
}

export type MentionLabel = "@everyone" | "@here" | "@you" | "@role";

/** How a message mentions the user, or null. The widest mention wins; whether it names a role of his is asked apart. */
export function mentionLabelOf(
  message: MentionFields,
  userId: Id | undefined,
): MentionLabel | null {
  if (message.mentionEveryone) return "@everyone";
  if (message.mentionHere) return "@here";
  return toIds(message.mentionUserIds).some((id) => id === userId) ? "@you" : null;
}
