/*
 * Turns each operation on the account into a single call of `apiClient` and hands on the reply's
 * `data`, or nothing where success is all there is to tell. No state is kept here. Registration
 * and profile changes send the name through `clampUsername`, and both pictures go through
 * `uploadPicture`. Where a `signal` is accepted, it is passed on with the request, so that the
 * caller can abandon it.
 */
import type {
  AuthUser,
  LastSeenVisibility,
  ProfileEffect,
  ProgressionSnapshot,
  Referrals,
  TwoFactorMode,
  UserMood,
  UserStatus,
} from "../records";
import { apiClient } from "./apiClient";
import { purchaseFrom } from "./purchaseFrom";
import { USERNAME_MAX_LENGTH, clampTextLength } from "./textLimits";

/** Sign-in, the session's user and the user's own account. A refusal reaches the caller unchanged. */

export async function login(
  email: string,
  password: string,
  otp?: string,
  signal?: AbortSignal,
): Promise<void> {
  // An empty code becomes undefined, which JSON leaves out: a sign-in without a code sends just
  // the email and the password.
  const credentials = { email, password, otp: otp || undefined };
  await apiClient.post("/auth/login", credentials, { signal });
}

export async function register(
  email: string,
  username: string,
  password: string,
  referralCode?: string,
  signal?: AbortSignal,
): Promise<void> {
  // The password goes exactly as typed, since spaces at its ends may be part of it.
  const application = {
    email: email.trim(),
    username: clampUsername(username),
    password,
    referralCode: referralCode || undefined,
  };
  await apiClient.post("/auth/register", application, { signal });
}

export async function getMe(signal?: AbortSignal): Promise<AuthUser> {
  return (await apiClient.get<AuthUser>("/auth/me", { signal })).data;
}

export async function logout(signal?: AbortSignal): Promise<void> {
  // The undefined takes the place of the body; without it the options would be sent as one.
  await apiClient.post("/auth/logout", undefined, { signal });
}

export async function verifyEmail(token: string): Promise<void> {
  await apiClient.get("/auth/verify-email", { params: { token } });
}

export interface VerificationLetter {
  alreadyVerified?: boolean;
  sent?: boolean;
}

export async function resendEmailVerification(): Promise<VerificationLetter> {
  return (await apiClient.post<VerificationLetter>("/auth/verify-email/resend")).data;
}

export async function requestPasswordReset(email: string): Promise<void> {
  await apiClient.post("/auth/password/reset-request", { email });
}

export async function resetPassword(token: string, password: string): Promise<void> {
  await apiClient.post("/auth/password/reset", { token, password });
}

export async function updateStatus(
  status: UserStatus,
  signal?: AbortSignal,
): Promise<{ status?: UserStatus | null }> {
  const path = "/users/me/status";
  return (await apiClient.patch<{ status?: UserStatus }>(path, { status }, { signal })).data;
}

/** What a profile change may hold; only the given fields change. */
export interface ProfileChanges {
  username?: string;
  email?: string;
  /** Null or empty clears it. */
  preferredTag?: string | null;
  mood?: UserMood | null;
  showProTag?: boolean;
  lastSeenVisibility?: LastSeenVisibility;
  twoFactorMode?: TwoFactorMode;
}

/** Gives the changed fields. */
export async function updateProfile(
  changes: ProfileChanges | null,
  signal?: AbortSignal,
): Promise<Partial<AuthUser>> {
  // The copy keeps the caller's object unchanged when the name is cut below, and turns null into
  // an empty change.
  const body: ProfileChanges = { ...changes };
  // Asks whether the key is there, so that a change of the mood alone doesn't grow a `username`
  // field.
  if ("username" in body) {
    body.username = clampUsername(body.username);
  }
  return (await apiClient.patch<Partial<AuthUser>>("/users/me", body, { signal })).data;
}

type Picture = "avatar" | "cover";

async function uploadPicture(picture: Picture, file: Blob, signal?: AbortSignal) {
  const path = `/users/me/${picture}`;
  return (await apiClient.postForm<Partial<AuthUser>>(path, { file }, { signal })).data;
}

export const uploadAvatar = (file: Blob, signal?: AbortSignal): Promise<Partial<AuthUser>> =>
  uploadPicture("avatar", file, signal);
export const uploadCover = (file: Blob, signal?: AbortSignal): Promise<Partial<AuthUser>> =>
  uploadPicture("cover", file, signal);

export async function changePassword(currentPassword: string, newPassword: string): Promise<void> {
  await apiClient.patch("/users/me/password", { currentPassword, newPassword });
}

export async function deleteAccount(): Promise<void> {
  await apiClient.delete("/users/me");
}

export async function getReferrals(): Promise<Referrals> {
  return (await apiClient.get<Referrals>("/users/me/referrals")).data;
}

export async function getMyProgression(): Promise<ProgressionSnapshot> {
  return (await apiClient.get<ProgressionSnapshot>("/users/me/progression")).data;
}

/** The new progression, bare or in a field, or nothing. */
export type ProgressionReply =
  | ProgressionSnapshot
  | { progression?: ProgressionSnapshot | null }
  | null
  | "";

/**
 * The reply is passed on as it came, so the caller has to tell its four shapes apart, the empty
 * string included.
 */
export async function purchaseMyProfileStoreItem(itemKey: string): Promise<ProgressionReply> {
  const path = "/users/me/store/purchase";
  return (await apiClient.post<ProgressionReply>(path, { itemKey }, purchaseFrom(itemKey))).data;
}

/** Null switches the effect off. */
export async function setMyActiveProfileEffect(
  effectKey: ProfileEffect | null,
): Promise<ProgressionReply> {
  // Null survives in JSON, where undefined would be dropped and the service would not learn that
  // the effect is to go.
  return (await apiClient.patch<ProgressionReply>("/users/me/store/effect", { effectKey })).data;
}

function clampUsername(username: string | undefined): string {
  // The cut comes first because it can leave a space at the end, which the trim then takes away.
  // Spaces at the start therefore count towards the limit.
  return clampTextLength(username, USERNAME_MAX_LENGTH).trim();
}
