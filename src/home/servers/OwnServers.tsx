/*
 * Draws the guilds that the user owns, at most two, as cards of which one is expanded, and a menu
 * of checkboxes that chooses them. The choice lives in the home store and goes through
 * `shownIdsOf` at each render, so guilds he no longer owns drop out by themselves. The cards and
 * the checkboxes work from the same ids and cannot disagree. Which card is open is kept here alone
 * and is forgotten when the section unmounts.
 */
import { ArrowRight, Headphones, Settings } from "lucide-react";
import { useState } from "react";
import { Link, useNavigate } from "react-router";
import { useStore } from "zustand";
import { toId } from "../../core/recordFields";
import type { Guild, Id } from "../../core/records";
import { useAuth } from "../../core/session/AuthProvider";
import { IconButton } from "../../ui/IconButton";
import { ListState } from "../../ui/states/ListState";
import { showWhole, usePopup } from "../../ui/usePopup";
import { useGuilds, useHome } from "../homeContext";
import { HomeHeading } from "../HomeHeading";
import { OwnServerCard } from "./OwnServerCard";
import { SHOWN_LIMIT, shownIdsOf, splitByOwner } from "./shownServers";

/** Guilds that the user runs: one or two of them, as he likes. */
export function OwnServers({ onFound }: { onFound: () => void }) {
  const guilds = useGuilds();
  const userId = useAuth((auth) => toId(auth.user?.id));
  const { own } = splitByOwner(guilds.value, userId);
  // Taken without a selector, so any change of the home state, voice notices included, renders
  // this section again.
  const { chosenIds, toggleServer } = useStore(useHome());
  const shownIds = shownIdsOf(chosenIds, own);
  // The `!` holds because `shownIdsOf` gives only ids that it found in `own`.
  const shown = shownIds.map((id) => own.find((guild) => guild.id === id)!);
  // The card opened last; it may name a guild that is no longer shown.
  const [openId, setOpenId] = useState<Id | null>(null);
  // Falls back to the first card, so one is expanded whenever there are any. With 4 and 7 shown
  // and 7 open, unchecking 7 expands 4; as `openId` is not cleared, 7 opens again once it is back.
  const expandedId = shownIds.includes(openId ?? 0) ? openId : shownIds[0];
  const navigate = useNavigate();

  return (
    <section className="home-part">
      <HomeHeading icon={Headphones} title="Мои сервера">
        <Link to="/guilds">
          Перейти
          <ArrowRight aria-hidden size={16} strokeWidth={2} />
        </Link>
        {own.length > 0 && <Choice own={own} shownIds={shownIds} onToggle={toggleServer} />}
      </HomeHeading>
      <ListState
        {...guilds}
        onRetry={guilds.reload}
        isEmpty={own.length === 0}
        empty={
          <div className="home-empty">
            <p>У вас пока нет серверов, которыми вы управляете.</p>
            <button type="button" className="btn-ghost btn-small" onClick={onFound}>
              Создать сервер
            </button>
          </div>
        }
      >
        {shown.map((guild) => (
          <OwnServerCard
            key={guild.id}
            guild={guild}
            isExpanded={guild.id === expandedId}
            onExpand={() => setOpenId(guild.id)}
          />
        ))}
        {own.length > SHOWN_LIMIT && (
          <button
            type="button"
            className="btn-ghost btn-small"
            onClick={() => void navigate("/guilds")}
          >
            Показать все
          </button>
        )}
      </ListState>
    </section>
  );
}

interface ChoiceProps {
  own: readonly Guild[];
  shownIds: readonly Id[];
  /**
   * Called for checking and unchecking alike; the store works out which of the two it is.
   */
  onToggle: (guildId: Id) => void;
}

/**
 * With two guilds shown the unchecked boxes are disabled, so one has to go before another can
 * come. With a single one its box stays enabled, but `toggled` returns the same list and the box
 * remains checked.
 */
function Choice({ own, shownIds, onToggle }: ChoiceProps) {
  const { isOpen, areaRef, opener } = usePopup();
  return (
    <div ref={areaRef} className="relative">
      <IconButton icon={Settings} label="Выбрать сервера" {...opener} />
      {isOpen && (
        <div ref={showWhole} className="menu home-choice">
          <p className="menu-note">
            Вы можете выбрать от 1 до 2 серверов, которые хотите отображать в данном разделе.
          </p>
          {own.map(({ id, name }) => (
            <label key={id} className="menu-item">
              <input
                type="checkbox"
                checked={shownIds.includes(id)}
                disabled={!shownIds.includes(id) && shownIds.length >= SHOWN_LIMIT}
                onChange={() => onToggle(id)}
              />
              <span className="truncate" dir="auto">
                {name}
              </span>
            </label>
          ))}
        </div>
      )}
    </div>
  );
}
