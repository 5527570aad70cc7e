import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { telemetryOptIn } from "../../core/log/telemetry";
import { storedFlag, storedPreference } from "../../core/storedPreference";
import { INVITE_OPTIONS } from "./privacyOptions";
import type { InvitePolicy } from "./privacyOptions";

const invitePolicy = storedPreference<InvitePolicy>({
  key: "invitePolicy",
  parse: (stored) => INVITE_OPTIONS.find(({ key }) => key === stored)?.key ?? "friends",
});

/** What only this browser keeps of the user's privacy. */
export interface LocalPrivacy {
  readonly invitePolicy: InvitePolicy;
  readonly sendsTelemetry: boolean;
  readonly chooseInvitePolicy: (policy: InvitePolicy) => void;
  readonly switchTelemetry: (isOn: boolean) => void;
  /** From then on everybody reads what is shown here. */
  readonly writeOut: () => void;
}

export function createLocalPrivacy(): StoreApi<LocalPrivacy> {
  return createStore<LocalPrivacy>((set, get) => ({
    invitePolicy: invitePolicy.read(),
    // Older versions wrote "false", which senders don't take for a refusal.
    sendsTelemetry: storedFlag(telemetryOptIn.key, true).read(),
    chooseInvitePolicy(policy) {
      invitePolicy.write(policy);
      set({ invitePolicy: policy });
    },
    switchTelemetry(isOn) {
      telemetryOptIn.write(isOn);
      set({ sendsTelemetry: isOn });
    },
    writeOut() {
      invitePolicy.write(get().invitePolicy);
      telemetryOptIn.write(get().sendsTelemetry);
    },
  }));
}
