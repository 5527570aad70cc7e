import { listOf } from "../recordFields";
import type { AuthSession } from "../records";
import { apiClient } from "./apiClient";

/** Where the user is signed in, and the codes that a sign-in asks for. */

export async function getSessions(): Promise<AuthSession[]> {
  return listOf((await apiClient.get<AuthSession[] | null>("/auth/sessions")).data);
}

export interface TwoFactorSetup {
  /** For typing into the authenticator. */
  secret: string;
  /** For the authenticator's camera. */
  otpauthUrl?: string | null;
}

export async function startTwoFactorSetup(): Promise<TwoFactorSetup> {
  return (await apiClient.post<TwoFactorSetup>("/auth/2fa/setup")).data;
}

export async function confirmTwoFactor(otp: string): Promise<void> {
  await apiClient.post("/auth/2fa/verify", { otp });
}

export async function disableTwoFactor(otp: string): Promise<void> {
  await apiClient.post("/auth/2fa/disable", { otp });
}
