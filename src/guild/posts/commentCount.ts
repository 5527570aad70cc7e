import { counted } from "../../core/plural";
import type { GuildMessage } from "../../core/records";

/** "5 комментариев", as the card of a post says it. */
export function formatCommentCount({ commentCount, commentsCount }: Partial<GuildMessage>): string {
  return counted(commentCount ?? commentsCount, "комментарий", "комментария", "комментариев");
}
