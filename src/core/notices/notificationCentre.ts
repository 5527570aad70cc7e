import type { Id } from "../records";
import { whileSignedIn } from "../session/whileSignedIn";
import { subscribeSharedInterval } from "../sharedIntervals";
import { whenChanged } from "../whenChanged";
import { followAccount } from "./accountNotices";
import { createAppActivity } from "./appActivity";
import { followMissedCalls } from "./callNotices";
import { followDialogCounts } from "./dialogCounts";
import { followDialogs } from "./dialogNotices";
import { followFriendRequests } from "./friendNotices";
import { followGuildInvites } from "./guildInviteNotices";
import { followGuilds } from "./guildNotices";
import { createLatestDialogs } from "./latestDialogs";
import { followNoticeClicks, forgetSounds } from "./nativeNotices";
import type { NoticeDependencies } from "./raiseNotice";
import { createNoticesStore } from "./noticesStore";
import type { NoticesStore } from "./noticesStore";
import { followSupport } from "./supportNotices";
import { pushSystemNotification } from "./systemNotices";

const TOAST_SWEEP_MS = 800;

export interface NotificationCentre {
  notices: NoticesStore;
  /** Follows the session until the returned function is called. */
  start: () => () => void;
}

export interface Dependencies extends Pick<NoticeDependencies, "session" | "gateway"> {
  connectGateway: () => void;
}

export function createNotificationCentre({
  session,
  gateway,
  connectGateway,
}: Dependencies): NotificationCentre {
  const notices = createNoticesStore();
  const activity = createAppActivity();
  const dependencies: NoticeDependencies = {
    notices,
    session,
    gateway,
    isAppActive: activity.isAppActive,
  };
  const { markAllRead } = notices.getState();
  notices.setState({
    pushSystemNotification: (payload) => pushSystemNotification(dependencies, payload),
  });

  function readWhatIsOpen(): void {
    if (session.getState().user && activity.isAppActive()) notices.getState().markOpenRead();
  }

  function startSession(userId: Id): () => void {
    notices.getState().reset(userId);
    connectGateway();
    const sources = startSources(dependencies, userId);
    notices.setState({
      markAllRead() {
        sources.putAside();
        markAllRead();
      },
    });
    const endModes = notices.getState().followModes();
    return () => {
      sources.end();
      endModes();
      notices.getState().reset(null);
      forgetSounds();
    };
  }

  function start(): () => void {
    const ends = [
      whileSignedIn(session, startSession),
      whenChanged([session], () => [session.getState().user], readWhatIsOpen),
      activity.track(readWhatIsOpen),
      followNoticeClicks(),
      subscribeSharedInterval(
        "notifications:toasts",
        () => notices.getState().expireToasts(),
        TOAST_SWEEP_MS,
      ),
    ];
    return () => {
      for (const end of ends) end();
    };
  }

  return { notices, start };
}

/** Starts everything that raises notices while a user is signed in. */
function startSources(dependencies: NoticeDependencies, userId: Id) {
  const dialogs = createLatestDialogs();
  const dialogCounts = followDialogCounts(dependencies, dialogs, userId);
  const invites = followGuildInvites(dependencies);
  const guilds = followGuilds(dependencies, invites);
  const ends = [
    dialogCounts.end,
    invites.end,
    guilds.end,
    followDialogs(dependencies, dialogs),
    followFriendRequests(dependencies),
    followSupport(dependencies),
    followAccount(dependencies),
    followMissedCalls(dependencies),
  ];
  return {
    /** What is unread counts no more, until something new comes. */
    putAside() {
      dialogCounts.putAside();
      guilds.putAside();
    },
    end: () => ends.forEach((end) => end()),
  };
}
