import type { Id, MessageReaction } from "../../src/core/records";
import { aShortText } from "../kernel/inputs";
import { refuse } from "../kernel/refusal";

/** Each is a button on every reader's page; somebody could give thousands to one message. */
const MOST_EMOJIS = 50;

const letters = new Intl.Segmenter();
const PICTURE = /[\p{Extended_Pictographic}\p{Regional_Indicator}\u20e3]/u;

/** One emoji and no words: who is muted may react all the same. */
export const anEmoji = aShortText(32).refine(
  (text) => PICTURE.test(text) && [...letters.segment(text)].length === 1,
);

/** Who reacted with one emoji; each reader gets a copy that tells whether he did. */
export interface Reaction {
  emoji: string;
  userIds: Id[];
}

/** Adds the user's reaction or takes it back. */
export function toggled(reactions: Reaction[], emoji: string, userId: Id): Reaction[] {
  const old = reactions.find((reaction) => reaction.emoji === emoji);
  if (!old && reactions.length >= MOST_EMOJIS) throw refuse.conflict("Реакций уже слишком много.");
  if (!old) return [...reactions, { emoji, userIds: [userId] }];
  const userIds = old.userIds.includes(userId)
    ? old.userIds.filter((id) => id !== userId)
    : [...old.userIds, userId];
  return reactions
    .map((reaction) => (reaction === old ? { emoji, userIds } : reaction))
    .filter((reaction) => reaction.userIds.length > 0);
}

export function reactionsFor(viewerId: Id, reactions: Reaction[]): MessageReaction[] {
  return reactions.map(({ emoji, userIds }) => ({
    emoji,
    count: userIds.length,
    me: userIds.includes(viewerId),
  }));
}
