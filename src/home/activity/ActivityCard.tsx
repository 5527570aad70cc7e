/*
 * Shows up to ACTIVITY_LIMIT lines of what goes on right now: calls of group dialogs first, then
 * notices of people in voice rooms. The calls are worked out here while rendering, from the
 * dialogs and the voice states of their rooms, whereas the notices come ready from the home store.
 * A call line enters the call and opens its dialog; a notice just leads to the page of its guild.
 */
import { Zap } from "lucide-react";
import { useMemo } from "react";
import type { ReactNode } from "react";
import { useNavigate } from "react-router";
import { useStore } from "zustand";
import { useDmCall } from "../../calls/dmCallContext";
import { useDialogRooms } from "../../core/dialogs/DialogRoomsProvider";
import { toId } from "../../core/recordFields";
import { useAuth } from "../../core/session/AuthProvider";
import { ListState } from "../../ui/states/ListState";
import { useDialogs, useGuilds, useHome } from "../homeContext";
import { HomeHeading } from "../HomeHeading";
import { enterGroupCall, groupCallsOf, groupDialogsOf } from "./groupCalls";
import type { GroupCall } from "./groupCalls";
import { ACTIVITY_LIMIT } from "./voiceNotices";

/** Calls and voice rooms that the user may want to join. */
export function ActivityCard() {
  const calls = useGroupCalls();
  const notices = useStore(useHome(), ({ voices }) => voices.notices);
  const guilds = useGuilds();
  const navigate = useNavigate();
  // Calls stand before notices, so the cut to ACTIVITY_LIMIT drops the oldest notices first: two
  // calls and six notices leave both calls and the four newest notices. The keys can't collide, as
  // calls use a dialog id and notices a string that starts with "voice:".
  const lines = [
    ...calls.map((call) => <CallLine key={call.dialogId} call={call} />),
    ...notices.map(({ key, guildId, ...words }) => (
      <Line key={key} {...words}>
        <button
          type="button"
          className="btn-ghost btn-small"
          onClick={() => void navigate(`/guilds/${guildId}`)}
        >
          Присоединимся к беседе?
        </button>
      </Line>
    )),
  ];
  // ListState gets the reading of the guilds, its retry included. Calls and notices merely decide
  // whether the list counts as empty.
  return (
    <section className="panel home-activity">
      <HomeHeading icon={Zap} title="Активность сейчас" />
      <ListState
        {...guilds}
        onRetry={guilds.reload}
        isEmpty={lines.length === 0}
        empty={
          <div className="home-empty">
            <p>Пока в голосовых комнатах тихо</p>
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
        <ul className="home-activity-lines">{lines.slice(0, ACTIVITY_LIMIT)}</ul>
      </ListState>
    </section>
  );
}

/**
 * The filtered groups are kept until the dialogs or the user change. The match with the voice
 * states runs on each render, so it follows whoever enters or leaves.
 */
function useGroupCalls(): GroupCall[] {
  const userId = useAuth((auth) => toId(auth.user?.id));
  const dialogs = useDialogs().value;
  const groups = useMemo(() => groupDialogsOf(dialogs, userId), [dialogs, userId]);
  return groupCallsOf(
    groups,
    useDialogRooms(({ voiceStates }) => voiceStates),
    userId,
  );
}

function CallLine({ call }: { call: GroupCall }) {
  const calls = useDmCall();
  const navigate = useNavigate();
  return (
    <Line
      emoji="🎧"
      label="Компания собралась, а вас еще нет!"
      sub={`${call.title} • ${call.userIds.length} в звонке`}
    >
      <button
        type="button"
        className="btn btn-small"
        onClick={() => {
          // The call is asked for before the page changes, and not waited for. enterGroupCall may
          // do nothing, as when the user talks elsewhere; the dialog opens all the same.
          enterGroupCall(call, calls);
          void navigate(`/dm/${call.dialogId}`);
        }}
      >
        Присоединиться к звонку
      </button>
    </Line>
  );
}

interface LineProps {
  emoji: string;
  label: string;
  sub: string;
  children: ReactNode;
}

function Line({ emoji, label, sub, children }: LineProps) {
  return (
    <li className="home-activity-line">
      <span className="tile home-activity-emoji" aria-hidden>
        {emoji}
      </span>
      <div className="grow">
        <b>{label}</b>
        <p className="caption">{sub}</p>
        {children}
      </div>
    </li>
  );
}
