/*
 * Builds what session tests start from: a user, the errors of a refused or unanswered request, and
 * a real session store over a mocked service and a clock that the test moves. The signed-in
 * variant loads its user through the store's own refreshUser(), so getMe must be given its answer
 * first.
 */
import { AxiosError } from "axios";
import type { AxiosResponse } from "axios";
import { vi } from "vitest";
import type { updateStatus, uploadAvatar } from "../api/account";
import { aClock } from "../aClock.testing";
import type { AuthUser } from "../records";
import { createSession } from "./sessionStore";

/** Builders for tests of the session. */

export function aUser(fields: Partial<AuthUser> = {}): AuthUser {
  // The experience numbers agree: 200 + 800 = 1000 and 200 / 1000 = 0.2. Nothing is recalculated,
  // so a test that overrides one has to override those that depend on it.
  return {
    id: 7,
    username: "Ира",
    email: "ira@velmora.test",
    status: "online",
    mood: { id: "win", emoji: "🏆", label: "" },
    walletBalance: 100,
    coinsBalance: 50,
    twoFactorEnabled: false,
    twoFactorMode: "always",
    experiencePoints: 1200,
    experienceLevel: 2,
    experienceInLevel: 200,
    experienceRequiredForNextLevel: 1000,
    experienceToNextLevel: 800,
    experienceProgress: 0.2,
    ...fields,
  };
}

export function aRefusal(status: number, message?: string): AxiosError {
  // Only the status and the message are filled in; the cast hides that headers and config are
  // absent.
  const response = { status, data: { message } } as AxiosResponse;
  return new AxiosError("refused", undefined, undefined, undefined, response);
}

export const noAnswer = new AxiosError("Network Error");

/** A session whose service answers as the test tells it: `account.getMe.mockResolvedValue(...)`. */
export function aSession() {
  // getMe has no default answer and gives undefined until the test sets one; the others succeed at
  // once.
  const account = {
    getMe: vi.fn<() => Promise<AuthUser>>(),
    login: vi.fn<() => Promise<void>>(async () => {}),
    register: vi.fn<() => Promise<void>>(async () => {}),
    logout: vi.fn<(signal?: AbortSignal) => Promise<void>>(async () => {}),
    updateStatus: vi.fn<typeof updateStatus>(async () => ({})),
    updateProfile: vi.fn<(changes: object | null) => Promise<Partial<AuthUser>>>(async () => ({})),
    uploadAvatar: vi.fn<typeof uploadAvatar>(async () => ({})),
    uploadCover: vi.fn<typeof uploadAvatar>(async () => ({})),
  };
  const emptyRequestCaches = vi.fn<() => void>();
  const { clock, passSettling } = aClock();
  const session = createSession({ account, emptyRequestCaches, clock });
  return {
    session,
    account,
    emptyRequestCaches,
    value: session.getState,
    /** Lets time go by for the session. */
    pass: passSettling,
  };
}

export async function aSignedInSession(fields?: Partial<AuthUser>) {
  const signedIn = aSession();
  signedIn.account.getMe.mockResolvedValue(aUser(fields));
  await signedIn.value().refreshUser();
  // Forgets the calls made while signing in, so that a test counts from zero; getMe keeps its one
  // call and its answer.
  signedIn.emptyRequestCaches.mockClear();
  return signedIn;
}
