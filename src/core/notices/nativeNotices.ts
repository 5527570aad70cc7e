import type { Path } from "../records";

export interface NativeNotice {
  title: string;
  body: string;
  icon?: Path | null;
  /** Its initial is drawn when there is no icon. */
  fallbackName?: string;
  tag: string;
  sound?: boolean;
  /** Opened by a click; may be empty. */
  clickPath?: string;
}

/** True when the desktop shell shows the notice; never fails. */
export function notifyDesktop(_notice: NativeNotice): Promise<boolean> {
  return Promise.resolve(false);
}

/** Whether the key may sound now; a yes starts its cooldown. */
export function shouldPlayDesktopSound(_key: string, _cooldownMs?: number): boolean {
  return true;
}
