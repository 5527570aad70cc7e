/*
 * Draws the home page's list of guilds that the user belongs to but does not own, at most three,
 * with a link to all of them. The guilds come from the shared reading, are split by owner at each
 * render, and `ListState` gets the reading's state together with what to show when none are left.
 * Each row leads to its guild.
 */
import { ChevronRight, Server } from "lucide-react";
import { Link, useNavigate } from "react-router";
import { guildImageOf, toId } from "../../core/recordFields";
import { useAuth } from "../../core/session/AuthProvider";
import { Avatar } from "../../ui/Avatar";
import { OfficialBadge } from "../../ui/OfficialBadge";
import { ListState } from "../../ui/states/ListState";
import { useGuilds } from "../homeContext";
import { HomeHeading } from "../HomeHeading";
import { OnlineCount } from "./OnlineCount";
import { splitByOwner } from "./shownServers";

/**
 * Applied after the split, so the user's own guilds take up none of these places.
 */
const LIMIT = 3;

/** Guilds that others run. */
export function OtherServers() {
  const guilds = useGuilds();
  // Null while nobody is signed in; `splitByOwner` then counts every guild among the others.
  const userId = useAuth((auth) => toId(auth.user?.id));
  const { others } = splitByOwner(guilds.value, userId);
  const navigate = useNavigate();
  // Emptiness is judged by the others alone: a user who has only guilds of his own still sees the
  // empty text and the button that leads to the guild list.
  return (
    <section className="home-part">
      <HomeHeading icon={Server} title="Сервера">
        <Link to="/guilds">
          Все
          <ChevronRight aria-hidden size={16} strokeWidth={2} />
        </Link>
      </HomeHeading>
      <ListState
        {...guilds}
        onRetry={guilds.reload}
        isEmpty={others.length === 0}
        empty={
          <div className="home-empty">
            <p>В настоящий момент Вы не являетесь участником ни одного из серверов.</p>
            <button
              type="button"
              className="btn-ghost btn-small"
              onClick={() => void navigate("/guilds")}
            >
              Найти сервер
            </button>
          </div>
        }
      >
        <ul>
          {others.slice(0, LIMIT).map((guild) => (
            <li key={guild.id} className="row">
              <Avatar className="is-guild" image={guildImageOf(guild)} name={guild.name} />
              <span className="row-text">
                <span className="home-server-name">
                  <b className="row-title">{guild.name}</b>
                  {guild.isOfficial && <OfficialBadge className="small" />}
                </span>
                <OnlineCount guild={guild} />
              </span>
              <button
                type="button"
                className="btn-ghost btn-small"
                aria-label={`Войти: ${guild.name}`}
                onClick={() => void navigate(`/guilds/${guild.id}`)}
              >
                Войти
              </button>
            </li>
          ))}
        </ul>
      </ListState>
    </section>
  );
}
