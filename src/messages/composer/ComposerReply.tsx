import { useStore } from "zustand";
import { formatDisplayName } from "../../core/people/userTag";
import { withGuildTag } from "../../guild/channel/guildTag";
import { useGuildPage } from "../../guild/page/guildPageContext";

/** The message that the next one answers. */
export function ComposerReply() {
  const { composer, guild } = useGuildPage();
  const replyTo = useStore(composer, (state) => state.replyTo);
  const record = useStore(guild, (state) => state.guild);
  if (!replyTo) return null;
  return (
    <div className="composer-reply">
      <span className="truncate">
        Ответ на <b>{formatDisplayName(withGuildTag(replyTo.author, record))}</b>
      </span>
      <span className="truncate muted">{replyTo.content || "(без текста)"}</span>
      <button type="button" className="btn-link" onClick={composer.getState().clearReply}>
        Отменить
      </button>
    </div>
  );
}
