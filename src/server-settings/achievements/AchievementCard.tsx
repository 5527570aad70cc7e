/*
 * Draws one achievement as a list row and, for those who may manage the guild, adds the controls
 * to delete it, give it or take it back. Neither part holds state of its own: the chosen member
 * sits in the form store under the achievement's id, and what is in progress is read from the
 * names in the running steps. A member has to be chosen in the store first, as giving and taking
 * back look him up there.
 */
import { Trash2 } from "lucide-react";
import { useStore } from "zustand";
import type { GuildAchievement } from "../../core/records";
import { IconButton } from "../../ui/IconButton";
import { leaveFocusAround } from "../../ui/leaveFocusAround";
import { pressOnce } from "../../ui/pressOnce";
import { MemberChoice } from "../MemberChoice";
import { useOpenGuild, useRights, useServerSettings } from "../serverSettings";
import { chosenMemberIn } from "./achievementList";

export function AchievementCard({ achievement }: { achievement: GuildAchievement }) {
  const { title, description, icon, color } = achievement;
  const canManage = useRights((rights) => rights.canManageGuild);
  return (
    <li ref={leaveFocusAround} className="server-achievement">
      <span
        aria-hidden
        className="server-achievement-icon"
        style={{ backgroundColor: color || undefined }}
      >
        {icon || "🏆"}
      </span>
      <div className="grow">
        <h4>{title}</h4>
        <p className="caption">{description || "Описание не указано."}</p>
      </div>
      {canManage && <Controls achievement={achievement} />}
    </li>
  );
}

function Controls({ achievement: { id, title } }: { achievement: GuildAchievement }) {
  const { form, steps } = useServerSettings().achievements;
  const { choose, award, revoke, remove } = form.getState();
  // Picks this achievement's entry alone, so a choice made in another card doesn't redraw this
  // one.
  const chosenId = useStore(form, ({ chosenUserIds }) => chosenUserIds[id]);
  // The store makes the same lookup before it sends, so the buttons are disabled by the test the
  // actions stop at. It turns null once the chosen member has left, though his id stays in the
  // store.
  const memberId = useOpenGuild((guild) => chosenMemberIn(guild, chosenId));
  // Taking back runs under this name too: for id 7, "award 7" marks both buttons as busy,
  // whichever was pressed.
  const isDeciding = useStore(steps, ({ running }) => running.has(`award ${id}`));
  const isDeleting = useStore(steps, ({ running }) => running.has(`delete ${id}`));
  return (
    <>
      <IconButton
        icon={Trash2}
        label="Удалить"
        aria-label={`Удалить: ${title}`}
        className="is-danger"
        {...pressOnce(() => void remove(id), isDeleting)}
      />
      <div className="server-award" aria-busy={isDeciding}>
        <MemberChoice
          hidesLabel
          label={`Участник: ${title}`}
          empty="Выберите участника"
          chosenId={memberId}
          onChoose={(userId) => choose(id, userId)}
        />
        <button
          type="button"
          className="btn-ghost"
          disabled={memberId === null}
          {...pressOnce(() => void award(id), isDeciding)}
        >
          Выдать
        </button>
        <button
          type="button"
          className="btn-ghost"
          disabled={memberId === null}
          {...pressOnce(() => void revoke(id), isDeciding)}
        >
          Снять
        </button>
      </div>
    </>
  );
}
