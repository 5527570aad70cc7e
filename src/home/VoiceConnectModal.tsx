/*
 * Shows the user's guilds as tiles in a modal window; pressing one closes the window and goes to
 * that guild's page. The list comes from the home context, so this must be rendered inside
 * HomeContext, as HomePage does.
 */
import { useNavigate } from "react-router";
import { guildImageOf } from "../core/recordFields";
import { Avatar } from "../ui/Avatar";
import { Modal } from "../ui/Modal";
import { ListState } from "../ui/states/ListState";
import { useGuilds } from "./homeContext";
import { OnlineCount } from "./servers/OnlineCount";

/** Picks the server whose voice rooms the user wants to look into. */
export function VoiceConnectModal({ onClose }: { onClose: () => void }) {
  // Spread into ListState along with its reload as the retry. `value` has to be an array at every
  // render, since its length is read whatever state the list is in.
  const guilds = useGuilds();
  const navigate = useNavigate();
  return (
    <Modal title="Подключиться к серверу" className="home-picker" onClose={onClose}>
      <ListState
        {...guilds}
        onRetry={guilds.reload}
        isEmpty={guilds.value.length === 0}
        empty="Вы не состоите ни в одном сервере."
      >
        <div className="home-picker-grid">
          {guilds.value.map((guild) => (
            <button
              key={guild.id}
              type="button"
              className="home-picker-tile"
              onClick={() => {
                onClose();
                // `navigate` may return a promise; nothing here waits for it.
                void navigate(`/guilds/${guild.id}`);
              }}
            >
              <Avatar
                className="is-guild"
                image={guildImageOf(guild)}
                name={guild.name}
                alt={guild.name || "Сервер"}
              />
              <b className="truncate" dir="auto">
                {guild.name}
              </b>
              <OnlineCount guild={guild} />
            </button>
          ))}
        </div>
      </ListState>
    </Modal>
  );
}
