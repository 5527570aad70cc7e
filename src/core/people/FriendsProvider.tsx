import { createContext, useContext, useEffect, useState } from "react";
import type { ReactNode } from "react";
import type { StoreApi } from "zustand";
import { socket } from "../gateway/socket";
import { useSlice } from "../useSlice";
import { createFriends } from "./friendsStore";
import type { FriendsState } from "./friendsStore";

export const FriendsContext = createContext<StoreApi<FriendsState> | null>(null);

export function FriendsProvider({ children }: { children: ReactNode }) {
  const [friends] = useState(() => createFriends(socket));
  useEffect(() => friends.getState().start(), [friends]);
  return <FriendsContext value={friends}>{children}</FriendsContext>;
}

/** The whole value, or the selected slice of it. A screen that shows the list calls `load` when it opens. */
export function useFriends<T = FriendsState>(selector?: (value: FriendsState) => T): T {
  const friends = useContext(FriendsContext);
  if (!friends) throw new Error("useFriends must be used within FriendsProvider");
  return useSlice(friends, selector);
}
