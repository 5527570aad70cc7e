import { createStore } from "zustand/vanilla";
import type { StoreApi } from "zustand/vanilla";
import type * as accountRequests from "../api/account";
import { newestInTurn } from "../api/newestInTurn";
import { isRefused, refusalMessage, refusalStatus } from "../api/refusal";
import { endSignInSignal, signInSignal } from "../api/signInSignal";
import type { Clock } from "../clock";
import { forgetDrafts } from "../drafts";
import { toId } from "../recordFields";
import type { AuthUser } from "../records";
import { forgetChosenMood, readChosenMood } from "./moods";
import { preferredTagChoice } from "./preferredTag";
import { profileChanges } from "./profileChanges";
import type { ProfileChangers, StatusNews } from "./profileChanges";
import { signInMark } from "./signInMark";
import { createSignOutWish } from "./signOutWish";
import type { SignOut } from "./signOutWish";

/** Between two questions to a service that doesn't answer. */
const ASK_AGAIN_MIN_MS = 1000;
const ASK_AGAIN_MAX_MS = 10_000;
/** Whoever waits longer is told why. */
const SLOW_MS = 8000;
/** The service is busy: the same question may be answered later. */
const ASK_LATER = [408, 429];

/** What a sign-out followed from, where nobody has pressed "Выйти". */
interface SignOutReason {
  /** For the sign-in page. */
  farewell: string;
  /** What the user has not sent yet waits for him, in every tab. */
  keepsDrafts?: boolean;
}

/** The signed-in session as every screen sees it. */
export interface AuthContextValue extends ProfileChangers {
  user: AuthUser | null;
  /** True until the service has said who is signed in. */
  loading: boolean;
  /** The service leaves that question open. It is asked again by and by. */
  serviceSilent: boolean;
  /** Asks at once instead; does nothing unless the service is silent. */
  askAgain: () => void;
  /** Fails with the service's refusal. The signal takes it back, here and below. */
  login: (email: string, password: string, otp?: string, signal?: AbortSignal) => Promise<void>;
  register: (
    email: string,
    username: string,
    password: string,
    referralCode?: string,
    signal?: AbortSignal,
  ) => Promise<void>;
  /** The user is gone at once, whether the service answers or not. */
  logout: (reason?: SignOutReason) => Promise<void>;
  /** What the last sign-out was given to say on the sign-in page. */
  farewell: string | null;
  /** Why the account is blocked, for the sign-in page. */
  blockInfo: string | null;
  setBlockInfo: (text: string | null) => void;
  /** Loads the user again, unless he has signed out; never fails. */
  refreshUser: () => Promise<void>;
}

export interface SessionServices {
  account: Pick<
    typeof accountRequests,
    | "getMe"
    | "login"
    | "register"
    | "logout"
    | "updateStatus"
    | "updateProfile"
    | "uploadAvatar"
    | "uploadCover"
  >;
  emptyRequestCaches: () => void;
  clock: Clock;
}

/** The same with what only the session's own files use. */
export interface SessionState extends AuthContextValue, StatusNews {
  /** Loads the user for the first time; called again it does nothing. */
  begin: () => void;
  /** Changes fields of the signed-in user; does nothing when nobody is signed in. */
  mergeUser: (changes: Partial<AuthUser>) => void;
  /** Signs out without a request, for a session that has ended elsewhere. */
  endVisit: () => void;
  /** The user has signed out in another tab. */
  followSignOut: (signOut: SignOut) => void;
  /** Another tab has signed in: a sign-out under way here must not end the new session. */
  keepNewSession: () => void;
  /** Somebody has signed in in another tab, and so here too, since the tabs share their cookies. */
  followSignIn: (email: string) => void;
  /** Signs out and tells the sign-in page why. */
  leaveBlocked: (explanation: string) => void;
}

export type SessionStore = StoreApi<SessionState>;

export function createSession(services: SessionServices): SessionStore {
  const { account, emptyRequestCaches, clock } = services;
  const signOutWish = createSignOutWish(account.logout);
  let begun = false;
  let askAgainMs = ASK_AGAIN_MIN_MS;
  let cancelAsking = (): void => {};
  /** The purse, the Coins and a purchase ask at once: an older answer must not come last. */
  const loadInTurn = newestInTurn(load);

  const store = createStore<SessionState>(() => ({
    user: null,
    loading: true,
    serviceSilent: false,
    blockInfo: null,
    farewell: null,

    login: (...credentials) => enter(credentials[0], () => account.login(...credentials)),
    register: (...application) => enter(application[0], () => account.register(...application)),
    async logout(reason) {
      const signOut = { draftsOf: reason?.keepsDrafts ? null : toId(currentUser()?.id) };
      void signOutWish.make(signOut);
      leave(signOut);
      store.setState({ farewell: reason?.farewell ?? null });
    },
    ...profileChanges({ account, currentUser, mergeUser, clock }),
    setBlockInfo(blockInfo) {
      store.setState({ blockInfo });
    },
    async refreshUser() {
      // A service that hasn't heard of a sign-out would let him in again.
      if (currentUser() || store.getState().loading) await loadInTurn(undefined);
    },

    begin() {
      if (begun) {
        return;
      }
      begun = true;
      if (signOutWish.isHeld()) {
        dropUser();
      }
      goOn();
    },
    askAgain() {
      if (store.getState().serviceSilent) {
        dropQuestion();
        void load();
      }
    },
    mergeUser,
    endVisit: () => endVisit(),
    followSignOut: leave,
    keepNewSession: signOutWish.interrupt,
    followSignIn(email) {
      if (isSameEmail(email, currentUser()?.email)) {
        dropQuestion();
      } else {
        makeWay();
      }
      void load();
    },
    leaveBlocked(blockInfo) {
      // No wish is left to the other tabs: they would leave before they hear the reason themselves.
      void signOutWish.carryOut();
      dropUser();
      store.setState({ blockInfo });
    },
  }));

  /** Signs in. A late answer to what was asked before would clear the new session's cookies. */
  async function enter(email: string, request: () => Promise<void>): Promise<void> {
    signOutWish.interrupt();
    dropQuestion();
    try {
      await request();
    } catch (refusal) {
      goOn();
      throw refusal;
    }
    signOutWish.forget();
    signInMark.renew(email);
    makeWay();
    store.setState({ farewell: null });
    await load();
  }

  function currentUser(): AuthUser | null {
    return store.getState().user;
  }

  function mergeUser(changes: Partial<AuthUser>): void {
    const user = currentUser();
    if (user) {
      store.setState({ user: { ...user, ...changes, id: user.id } });
    }
  }

  /** Says or asks what the service has not answered yet. */
  function goOn(): void {
    if (signOutWish.isHeld()) {
      void signOutWish.carryOut();
    } else if (begun && store.getState().loading) {
      void load();
    }
  }

  async function load(): Promise<void> {
    cancelAsking();
    const cancelImpatience = clock.after(SLOW_MS, tellSilence);
    try {
      await readUser();
    } finally {
      cancelImpatience();
    }
  }

  async function readUser(): Promise<void> {
    const signIn = signInSignal();
    const user = currentUser();
    const isChoosing = store.getState().isChoosingStatus();
    // What he is choosing now is newer than the record.
    const before = user && isChoosing ? { ...user, status: undefined } : user;
    let record: AuthUser;
    try {
      record = await account.getMe(signIn);
      if (!isValidAuthUser(record)) throw new TypeError("The answer names no user.");
    } catch (error) {
      failLoad(error, signIn);
      return;
    }
    if (!signIn.aborted) await acceptUser({ ...record, id: Number(record.id) }, before);
  }

  function tellSilence(): void {
    if (store.getState().loading) {
      store.setState({ serviceSilent: true });
    }
  }

  function dropQuestion(): void {
    cancelAsking();
    endSignInSignal();
  }

  async function acceptUser(record: AuthUser, before: AuthUser | null): Promise<void> {
    if (before && before.id !== record.id) {
      // Another tab has signed in as somebody else, and the cookies are shared.
      makeWay();
      return load();
    }
    const signIn = signInSignal();
    if (record.preferredTag) {
      preferredTagChoice.remove();
    }
    const lostTag = preferredTagChoice.read();
    const restored: Partial<AuthUser> = {
      ...(lostTag && { preferredTag: lostTag }),
      ...(!record.mood && (await restoreMood())),
    };
    if (signIn.aborted) {
      return;
    }
    const newer = before ? changesSince(before, currentUser()) : {};
    store.setState({
      user: { ...record, ...restored, ...newer },
      blockInfo: null,
      // Another tab may have signed in since.
      farewell: null,
      loading: false,
      serviceSilent: false,
    });
    askAgainMs = ASK_AGAIN_MIN_MS;
    if (lostTag) {
      void restoreTag(lostTag);
    }
  }

  function failLoad(error: unknown, signIn: AbortSignal): void {
    const message = refusalMessage(error);
    const blockInfo = message?.toLowerCase().includes("блок") ? message : null;
    const status = refusalStatus(error);
    const isFinal = isRefused(error) && !ASK_LATER.includes(status ?? 0);
    if (signIn.aborted) {
      // The refresh that this request led to may already have signed the user out, because of the same block.
      if (blockInfo && !currentUser()) {
        store.setState({ blockInfo });
      }
    } else if (status === 401 || status === 403) {
      endVisit(blockInfo);
    } else if (store.getState().loading && isFinal) {
      endVisit(blockInfo);
      store.setState({ farewell: blockInfo ? null : message });
    } else if (!isFinal) {
      // A lost connection or a failing service says nothing about the session, nor about what has been paid.
      tellSilence();
      cancelAsking();
      cancelAsking = clock.after(askAgainMs, () => void loadInTurn(undefined));
      askAgainMs = Math.min(askAgainMs * 2, ASK_AGAIN_MAX_MS);
    }
  }

  async function restoreMood(): Promise<Partial<AuthUser>> {
    const mood = readChosenMood();
    try {
      return mood ? await account.updateProfile({ mood }) : {};
    } catch {
      // The user stays without a mood; the next load tries again.
      return {};
    }
  }

  async function restoreTag(preferredTag: string): Promise<void> {
    try {
      await store.getState().updateProfile({ preferredTag });
    } catch {
      // The service doesn't know this tag any more, or doesn't answer: the user wears it until the next load.
    }
  }

  /** By the user's own wish: what he has not sent goes too, unless something else has led to it. */
  function leave({ draftsOf }: SignOut): void {
    dropUser();
    if (draftsOf) forgetDrafts(draftsOf);
  }

  function dropUser(): void {
    forgetAccount();
    store.setState({ user: null, blockInfo: null, loading: false, serviceSilent: false });
  }

  /** For another user: whatever belongs to the one of before ends at once, or a room would take him for the new one. */
  function makeWay(): void {
    dropUser();
    store.setState({ loading: true });
  }

  /**
   * Signs out what has ended without the user's wish. An explanation that the sign-in page already shows is
   * kept: one block ends the session in every tab, and each of them tells the others.
   */
  function endVisit(blockInfo: string | null = null): void {
    const shown = store.getState().blockInfo;
    dropUser();
    store.setState({ blockInfo: blockInfo ?? shown });
  }

  /** Drops all data of the account, so that nothing of it is shown to the next user or sent for them. */
  function forgetAccount(): void {
    dropQuestion();
    emptyRequestCaches();
    preferredTagChoice.remove();
    forgetChosenMood();
  }

  return store;
}

function isValidAuthUser(value: unknown): value is AuthUser {
  return (
    typeof value === "object" &&
    value !== null &&
    !Array.isArray(value) &&
    "id" in value &&
    toId(value.id) !== null
  );
}

function isSameEmail(typed: string, known: string | undefined): boolean {
  return typed.trim().toLowerCase() === known?.toLowerCase();
}

/** The fields that changed while a new record was loading. They are newer than the record. */
function changesSince(before: AuthUser, now: AuthUser | null): Partial<AuthUser> {
  return Object.fromEntries(
    Object.entries(now ?? {}).filter(([key, value]) => value !== before[key as keyof AuthUser]),
  );
}
