import { pageClock } from "../clock";
import { listenTo } from "../gateway/listenTo";
import type { Id } from "../records";
import { whileSignedIn } from "../session/whileSignedIn";
import { subscribeSharedInterval } from "../sharedIntervals";
import { whenChanged } from "../whenChanged";
import { followAccount } from "./accountNotices";
import { createAppActivity } from "./appActivity";
import { followMissedCalls } from "./callNotices";
import { followDialogs, readDialogCounts } from "./dialogNotices";
import { followFriendRequests } from "./friendNotices";
import { followGuildInvites } from "./guildInviteNotices";
import { followGuilds } from "./guildNotices";
import { followNoticeClicks, forgetSounds } from "./nativeNotices";
import type { NoticeDependencies } from "./raiseNotice";
import { createNoticesStore } from "./noticesStore";
import type { NoticesStore } from "./noticesStore";
import { followSupport } from "./supportNotices";
import { pushSystemNotification } from "./systemNotices";

const TOAST_SWEEP_MS = 800;
/** After a failed reading of what is unread. */
const RETRY_MS = 30_000;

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
    markAllRead() {
      // Else the numbers of channels would be back as soon as they are read again. Of dialogs the service isn't
      // told: those who wrote there would see their words as read.
      const unread = gateway.connected ? notices.getState().channelCounters.keys() : [];
      for (const channelId of unread) gateway.emit("channel.read", { channelId });
      markAllRead();
    },
  });

  function readWhatIsOpen(): void {
    if (session.getState().user && activity.isAppActive()) notices.getState().markOpenRead();
  }

  function startSession(userId: Id): () => void {
    notices.getState().reset(userId);
    connectGateway();
    const endSources = startSources(dependencies);
    const endModes = notices.getState().followModes();
    return () => {
      endSources();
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
function startSources(dependencies: NoticeDependencies): () => void {
  let ended = false;
  let cancelRetry = (): void => {};
  const invites = followGuildInvites(dependencies);
  const guilds = followGuilds(dependencies, invites);
  const dialogCounts = readDialogCounts(dependencies);

  async function load({ force = false } = {}): Promise<void> {
    cancelRetry();
    const answers = await Promise.all([dialogCounts.read(), guilds.load({ force })]);
    if (ended) return;
    if (answers.includes(false)) {
      // What was unread before the page opened is told by no event.
      cancelRetry();
      cancelRetry = pageClock.after(RETRY_MS, () => void load());
    }
    await invites.syncGuildInvites();
  }

  const { gateway } = dependencies;
  let hasConnected = gateway.connected || gateway.isCut === true;

  const ends = [
    followDialogs(dependencies),
    followFriendRequests(dependencies),
    followSupport(dependencies),
    followAccount(dependencies),
    followMissedCalls(dependencies),
    invites.end,
    guilds.end,
    dialogCounts.end,
    listenTo(gateway, {
      connect() {
        // The lists were read just before the first connection; only messages may have come since.
        void load({ force: hasConnected });
        hasConnected = true;
      },
    }),
  ];
  void load();

  return () => {
    ended = true;
    cancelRetry();
    for (const end of ends) end();
  };
}
