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
import { USERNAME_MAX_LENGTH, clampTextLength } from "./textLimits";

/** Sign-in, the session's user and the user's own account. A refusal reaches the caller unchanged. */

export async function login(
  email: string,
  password: string,
  otp?: string | null,
): Promise<unknown> {
  return bodyOf(apiClient.post("/auth/login", { email, password, ...(otp ? { otp } : {}) }));
}

export async function register(
  email: string,
  username: string,
  password: string,
  referralCode?: string | null,
): Promise<unknown> {
  return bodyOf(
    apiClient.post("/auth/register", {
      email: email.trim(),
      username: clampUsername(username),
      password,
      ...(referralCode ? { referralCode } : {}),
    }),
  );
}

export async function getMe(): Promise<AuthUser> {
  return bodyOf(apiClient.get<AuthUser>("/auth/me"));
}

export async function logout(): Promise<unknown> {
  return apiClient.post("/auth/logout");
}

export async function verifyEmail(token: string): Promise<unknown> {
  return bodyOf(apiClient.get("/auth/verify-email", { params: { token } }));
}

export async function resendEmailVerification(): Promise<{
  alreadyVerified?: boolean;
  sent?: boolean;
}> {
  return bodyOf(apiClient.post("/auth/verify-email/resend"));
}

export async function requestPasswordReset(email: string): Promise<unknown> {
  return bodyOf(apiClient.post("/auth/password/reset-request", { email }));
}

export async function resetPassword(token: string, password: string): Promise<unknown> {
  return bodyOf(apiClient.post("/auth/password/reset", { token, password }));
}

export async function updateStatus(status: UserStatus): Promise<{ status?: UserStatus | null }> {
  return bodyOf(apiClient.patch("/users/me/status", { status }));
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
export async function updateProfile(changes: ProfileChanges | null): Promise<Partial<AuthUser>> {
  const body: ProfileChanges = { ...changes };
  if ("username" in body) {
    body.username = clampUsername(body.username);
  }
  return bodyOf(apiClient.patch("/users/me", body));
}

export async function uploadAvatar(file: Blob): Promise<Partial<AuthUser>> {
  return bodyOf(apiClient.post("/users/me/avatar", formWithFile(file)));
}

export async function uploadCover(file: Blob): Promise<Partial<AuthUser>> {
  return bodyOf(apiClient.post("/users/me/cover", formWithFile(file)));
}

export async function changePassword(
  currentPassword: string,
  newPassword: string,
): Promise<unknown> {
  return bodyOf(apiClient.patch("/users/me/password", { currentPassword, newPassword }));
}

export async function deleteAccount(): Promise<unknown> {
  return bodyOf(apiClient.delete("/users/me"));
}

export async function getReferrals(): Promise<Referrals> {
  return bodyOf(apiClient.get("/users/me/referrals"));
}

export async function getMyProgression(): Promise<ProgressionSnapshot> {
  return bodyOf(apiClient.get("/users/me/progression"));
}

/** The new progression, bare or in a field, or nothing. */
export type ProgressionReply =
  | ProgressionSnapshot
  | { progression?: ProgressionSnapshot | null }
  | null
  | "";

export async function purchaseMyProfileStoreItem(itemKey: string): Promise<ProgressionReply> {
  return bodyOf(apiClient.post("/users/me/store/purchase", { itemKey }));
}

/** Null switches the effect off. */
export async function setMyActiveProfileEffect(
  effectKey: ProfileEffect | null,
): Promise<ProgressionReply> {
  return bodyOf(apiClient.patch("/users/me/store/effect", { effectKey }));
}

async function bodyOf<T>(response: Promise<{ data: T }>): Promise<T> {
  return (await response).data;
}

function clampUsername(username: string | undefined): string {
  return clampTextLength(username, USERNAME_MAX_LENGTH).trim();
}

function formWithFile(file: Blob): FormData {
  const form = new FormData();
  form.append("file", file);
  return form;
}
