import { subscribeSharedInterval } from "../sharedIntervals";
import { createAppActivity } from "./appActivity";
import type { NoticeDesk, SessionSource } from "./noticeDesk";
import { createNoticesStore } from "./noticesStore";
import type { NoticesStore } from "./noticesStore";
import { pushSystemNotification } from "./systemNotices";

const TOAST_SWEEP_MS = 800;

export interface NotificationCentre {
  notices: NoticesStore;
  /** Follows the session until the returned function is called. */
  start: () => () => void;
}

export function createNotificationCentre(session: SessionSource): NotificationCentre {
  const notices = createNoticesStore();
  const activity = createAppActivity();
  const desk: NoticeDesk = { notices, session, isAppActive: activity.isAppActive };
  notices.setState({
    pushSystemNotification: (payload) => pushSystemNotification(desk, payload),
  });

  function readWhatIsOpen(): void {
    if (session.getState().user && activity.isAppActive()) notices.getState().markOpenRead();
  }

  function start(): () => void {
    let user = session.getState().user;
    let endSources = startSources(desk);

    function followSession(): void {
      const earlier = user;
      user = session.getState().user;
      if (user === earlier) return;
      if (user?.id !== earlier?.id) {
        endSources();
        endSources = startSources(desk);
      }
      readWhatIsOpen();
    }

    const ends = [
      session.subscribe(followSession),
      activity.track(readWhatIsOpen),
      subscribeSharedInterval(
        "notifications:toasts",
        () => notices.getState().expireToasts(),
        TOAST_SWEEP_MS,
      ),
    ];
    return () => {
      for (const end of ends) end();
      endSources();
    };
  }

  return { notices, start };
}

/** Everything that fills the centre while a user is signed in. */
function startSources(desk: NoticeDesk): () => void {
  const { user } = desk.session.getState();
  desk.notices.getState().reset(user?.id ?? null);
  if (!user) return () => {};
  const ends: (() => void)[] = [];
  return () => {
    for (const end of ends) end();
  };
}
