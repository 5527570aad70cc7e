import type { GuildMessage } from "../../core/records";
import { useGuildPage } from "../../guild/page/guildPageContext";

/** Pressing a reaction joins in, or takes the own one back. */
export function MessageReactions({ message: { id, reactions } }: { message: GuildMessage }) {
  const { composer } = useGuildPage();
  if (!reactions?.length) return null;
  return (
    <ul className="message-reactions">
      {reactions.map(({ emoji, count, me }) => (
        <li key={emoji}>
          <button
            type="button"
            className={`message-reaction ${me ? "is-active" : ""}`}
            aria-pressed={me}
            onClick={() => composer.getState().react(id, emoji)}
          >
            {emoji} {count}
          </button>
        </li>
      ))}
    </ul>
  );
}
