/*
 * Builds the notice store for one user and connects it with everything that raises notices.
 * Creating the centre only fills the store; start() subscribes to the gateway, the window and the
 * timers, and hands back one function that ends them all. The sources share a single dependencies
 * object, and through it they write to the same store.
 */
import { toId } from "../recordFields";
import { subscribeSharedInterval } from "../sharedIntervals";
import { followAccount } from "./accountNotices";
import { appActivity, followWindow } from "./appActivity";
import { followMissedCalls } from "./callNotices";
import { followDialogCounts } from "./dialogCounts";
import { followDialogMessages } from "./dialogNotices";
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

/**
 * A toast may outstay its duration by up to this long.
 */
const TOAST_SWEEP_MS = 800;

export interface NotificationCentre {
  notices: NoticesStore;
  /** Follows the gateway and the window until the returned function is called. */
  start: () => () => void;
}

/** Of the user who is signed in now. */
export function createNotificationCentre({
  session,
  gateway,
}: Pick<NoticeDependencies, "session" | "gateway">): NotificationCentre {
  // Read once and kept for the centre's life, so a later change of user is noticed by comparing
  // the session with it.
  const userId = toId(session.getState().user?.id) ?? 0;
  const notices = createNoticesStore(userId);
  const isAppActive = appActivity.isActive;
  const dependencies: NoticeDependencies = { notices, session, userId, gateway, isAppActive };
  // Taken before start() replaces markAllRead. Looked up in the store later, the replacement would
  // call itself without end.
  const { markAllRead, markOpenRead, expireToasts, followModes } = notices.getState();
  notices.setState({
    pushSystemNotification: (payload) => pushSystemNotification(dependencies, payload),
  });

  function start(): () => void {
    const sources = startSources(dependencies);
    notices.setState({
      markAllRead() {
        // The sources drop their own unread counts first; marking the store alone would leave
        // those standing.
        sources.putAside();
        markAllRead();
      },
    });
    const ends = [
      sources.end,
      followModes(),
      followWindow(),
      appActivity.onReturn(() => {
        if (isAppActive()) markOpenRead();
      }),
      followNoticeClicks(),
      subscribeSharedInterval("notifications:toasts", expireToasts, TOAST_SWEEP_MS),
      forgetSounds,
    ];
    return () => ends.forEach((end) => end());
  }

  return { notices, start };
}

/** Starts everything that raises notices. */
function startSources(dependencies: NoticeDependencies) {
  // Shared by the counters and the message notices, so both judge a dialog by the same knowledge.
  const dialogs = createLatestDialogs();
  const dialogCounts = followDialogCounts(dependencies, dialogs);
  const invites = followGuildInvites(dependencies);
  // Needs the followed invitations, so it comes after them.
  const guilds = followGuilds(dependencies, invites);
  const ends = [
    dialogCounts.end,
    invites.end,
    guilds.end,
    followDialogMessages(dependencies, dialogs),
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
