import { createStore } from "zustand/vanilla";
import type { StoreApi } from "zustand/vanilla";
import type * as accountRequests from "../api/account";
import type { ProfileChanges } from "../api/account";
import { refusalMessage, refusalStatus } from "../api/refusal";
import { toId } from "../recordFields";
import type { AuthUser, UserStatus } from "../records";
import { forgetChosenMood, readChosenMood } from "./moods";
import { normalizeTag, preferredTagChoice } from "./preferredTag";

/** The signed-in session as every screen sees it. */
export interface AuthContextValue {
  user: AuthUser | null;
  /** True until the first load of the user has ended. */
  loading: boolean;
  /** Fails with the service's refusal. */
  login: (email: string, password: string, otp?: string) => Promise<void>;
  register: (
    email: string,
    username: string,
    password: string,
    referralCode?: string,
  ) => Promise<void>;
  /** Never fails. */
  logout: () => Promise<void>;
  /** Shown at once, taken back when the service refuses. */
  setStatus: (status: UserStatus) => Promise<void>;
  /** Gives the changed fields, or null when nobody is signed in. */
  updateProfile: (changes: ProfileChanges) => Promise<Partial<AuthUser> | null>;
  updateAvatar: (file: Blob) => Promise<Partial<AuthUser> | null>;
  updateCover: (file: Blob) => Promise<Partial<AuthUser> | null>;
  /** Why the account is blocked, for the sign-in page. */
  blockInfo: string | null;
  setBlockInfo: (text: string | null) => void;
  /** Loads the user again; never fails. */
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
  disconnectSocket: () => void;
  emptyRequestCaches: () => void;
}

/** The same with what only the session's own files use. */
export interface SessionState extends AuthContextValue {
  /** Loads the user for the first time; called again it does nothing. */
  begin: () => void;
  /** Changes fields of the signed-in user; does nothing when nobody is signed in. */
  mergeUser: (changes: Partial<AuthUser>) => void;
  /** Signs out without a request, for a session that the service has already ended. */
  dropUser: () => void;
  /** Signs out and tells the sign-in page why. */
  leaveBlocked: (explanation: string) => Promise<void>;
}

export type SessionStore = StoreApi<SessionState>;

export function createSession(services: SessionServices): SessionStore {
  const { account, disconnectSocket, emptyRequestCaches } = services;
  /** Grows at each sign-in and sign-out. A reply to a request from before is then dropped. */
  let visit = 0;
  let begun = false;

  const store = createStore<SessionState>(() => ({
    user: null,
    loading: true,
    blockInfo: null,

    async login(email, password, otp) {
      await account.login(email, password, otp);
      dropUser();
      await load();
    },
    async register(email, username, password, referralCode) {
      await account.register(email, username, password, referralCode);
      dropUser();
      await load();
    },
    logout,
    async setStatus(status) {
      const user = currentUser();
      if (!user) {
        return;
      }
      const during = visit;
      mergeUser({ status });
      try {
        const reply = await account.updateStatus(status);
        if (visit === during) {
          mergeUser({ status: reply.status ?? status });
        }
      } catch (error) {
        if (visit === during) {
          mergeUser({ status: user.status });
        }
        throw error;
      }
    },
    async updateProfile(changes) {
      if (!currentUser()) {
        return null;
      }
      if (changes.preferredTag !== undefined) {
        keepTag(changes.preferredTag);
      }
      return mergeReply(account.updateProfile(changes));
    },
    async updateAvatar(file) {
      return currentUser() && mergeReply(account.uploadAvatar(file));
    },
    async updateCover(file) {
      return currentUser() && mergeReply(account.uploadCover(file));
    },
    setBlockInfo(blockInfo) {
      store.setState({ blockInfo });
    },
    refreshUser: load,

    begin() {
      if (!begun) {
        begun = true;
        void load();
      }
    },
    mergeUser,
    dropUser,
    leaveBlocked,
  }));

  function currentUser(): AuthUser | null {
    return store.getState().user;
  }

  function mergeUser(changes: Partial<AuthUser>): void {
    const user = currentUser();
    if (user) {
      store.setState({ user: { ...user, ...changes } });
    }
  }

  async function mergeReply(reply: Promise<Partial<AuthUser>>): Promise<Partial<AuthUser>> {
    const during = visit;
    const changes = await reply;
    if (visit === during) {
      mergeUser(changes);
    }
    return changes;
  }

  async function load(): Promise<void> {
    const during = visit;
    const before = currentUser();
    let record: AuthUser;
    try {
      record = await account.getMe();
    } catch (error) {
      failLoad(error, during);
      return;
    }
    if (visit !== during) {
      return;
    }
    if (isValidAuthUser(record)) {
      await acceptUser(record, before);
    } else {
      endVisit();
    }
  }

  async function acceptUser(record: AuthUser, before: AuthUser | null): Promise<void> {
    const sameAccount = before?.id === record.id;
    if (before && !sameAccount) {
      // Another tab has signed in as somebody else, and the cookies are shared.
      forgetAccount();
    }
    const during = visit;
    const lostTag = record.preferredTag ? "" : preferredTagChoice.read();
    if (record.preferredTag) {
      preferredTagChoice.write(record.preferredTag);
    }
    const restored: Partial<AuthUser> = {
      ...(lostTag && { preferredTag: lostTag }),
      ...(!record.mood && (await restoreMood())),
    };
    if (visit !== during) {
      return;
    }
    const newer = sameAccount ? changesSince(before, currentUser()) : {};
    store.setState({
      user: { ...record, ...restored, ...newer },
      blockInfo: null,
      loading: false,
    });
    if (lostTag) {
      void restoreTag(lostTag);
    }
  }

  function failLoad(error: unknown, during: number): void {
    const message = refusalMessage(error);
    const blockInfo = message?.toLowerCase().includes("блок") ? message : null;
    const status = refusalStatus(error);
    if (visit !== during) {
      // The refresh that this request led to may already have signed the user out, because of the same block.
      if (blockInfo && !currentUser()) {
        store.setState({ blockInfo });
      }
    } else if (status === 401 || status === 403) {
      endVisit(blockInfo);
    } else {
      // A lost connection or a failing service says nothing about the session.
      store.setState({ loading: false });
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
    const during = visit;
    try {
      const changes = await account.updateProfile({ preferredTag });
      if (visit === during) {
        mergeUser(changes);
        preferredTagChoice.write(preferredTag);
      }
    } catch {
      // The service doesn't know this tag any more; the user wears it until the next load.
      if (visit === during) {
        preferredTagChoice.remove();
      }
    }
  }

  async function logout(): Promise<void> {
    const during = visit;
    try {
      await account.logout();
    } catch {
      // The user is signed out here even when the service can't be reached.
    }
    if (visit === during) {
      dropUser();
    }
  }

  async function leaveBlocked(blockInfo: string): Promise<void> {
    await logout();
    if (!currentUser()) {
      store.setState({ blockInfo });
    }
  }

  function dropUser(): void {
    forgetAccount();
    store.setState({ user: null, blockInfo: null, loading: false });
  }

  /** Signs out after a failed load. An explanation that the sign-in page already shows is kept. */
  function endVisit(blockInfo: string | null = null): void {
    const shown = store.getState().blockInfo;
    dropUser();
    store.setState({ blockInfo: blockInfo ?? shown });
  }

  /** Drops all data of the account, so that nothing of it is shown to the next user or sent for them. */
  function forgetAccount(): void {
    visit += 1;
    disconnectSocket();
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

function keepTag(tag: string | null): void {
  const normalized = normalizeTag(tag);
  if (normalized) {
    preferredTagChoice.write(normalized);
  } else {
    preferredTagChoice.remove();
  }
}

/** The fields that changed while a new record was loading. They are newer than the record. */
function changesSince(before: AuthUser, now: AuthUser | null): Partial<AuthUser> {
  return Object.fromEntries(
    Object.entries(now ?? {}).filter(([key, value]) => value !== before[key as keyof AuthUser]),
  );
}
