import type { ProfileChanges } from "../api/account";
import type { AuthUser, UserStatus } from "../records";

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
