import { useStore } from "zustand";
import { formatDisplayName } from "../../core/people/userTag";
import { useAuth } from "../../core/session/AuthProvider";
import { useAccountSettings } from "../accountSettings";

/** The user's name as others will see it once what is typed has been saved. */
export function useNamePreview(): string {
  const typed = useStore(useAccountSettings().profile, ({ username }) => username);
  const username = useAuth((auth) => auth.user?.username);
  return formatDisplayName({ username: typed || username });
}
