/*
 * Creates the home store, shares it through HomeContext and lays out the page's sections. Greeting
 * and OwnServers ask for a window through one state value, and the windows report back through
 * `close`. A newly founded guild goes into the store and is then scrolled into view.
 */
import { useContext, useEffect, useState } from "react";
import { flushSync } from "react-dom";
import { pageClock } from "../core/clock";
import { DialogRoomsContext } from "../core/dialogs/DialogRoomsProvider";
import { socket } from "../core/gateway/socket";
import { FriendsContext } from "../core/people/FriendsProvider";
import type { Guild } from "../core/records";
import { AuthContext } from "../core/session/AuthProvider";
import { CreateGroupModal } from "../directory/CreateGroupModal";
import { ActivityCard } from "./activity/ActivityCard";
import { AddFriendDialog } from "./contacts/AddFriendDialog";
import { Contacts } from "./contacts/Contacts";
import { Greeting } from "./greeting/Greeting";
import type { HomeWindow } from "./greeting/Greeting";
import { HomeContext } from "./homeContext";
import { createHome } from "./homeStore";
import { OtherServers } from "./servers/OtherServers";
import { OwnServers } from "./servers/OwnServers";
import { VoiceConnectModal } from "./VoiceConnectModal";
import "./home.css";

/** Who is about, what goes on, and where to go from here. */
export default function HomePage() {
  // All three providers must stand above this page; the assertions check nothing at run time.
  const session = useContext(AuthContext)!;
  const friends = useContext(FriendsContext)!;
  const rooms = useContext(DialogRoomsContext)!;
  // The initializer keeps one store for the life of the page, so later values of these contexts
  // don't reach it through here.
  const [home] = useState(() =>
    createHome({ gateway: socket, clock: pageClock, session, friends, rooms }),
  );
  const { showFounded, start } = home.getState();
  // Whatever `start` returns becomes the effect's cleanup when the page goes away.
  useEffect(() => start(), [start]);

  // A single value, so no two of these windows are open together.
  const [openWindow, setOpenWindow] = useState<HomeWindow | null>(null);
  const close = (): void => setOpenWindow(null);
  function takeFounded(founded: Guild): void {
    // Without flushSync React could draw the new card after the scroll, which would then go by the
    // old layout.
    flushSync(() => showFounded(founded));
    // On a phone its card comes far below the button, as if nothing had happened.
    document.querySelector(".home-own")?.scrollIntoView({ block: "nearest" });
  }

  return (
    <HomeContext value={home}>
      <main className="page-shell home">
        <Greeting onOpen={setOpenWindow} />
        <section className="panel home-people">
          <Contacts />
          <div className="home-servers">
            <OtherServers />
            <OwnServers onFound={() => setOpenWindow("found")} />
          </div>
        </section>
        <ActivityCard />
      </main>
      {openWindow === "connect" && <VoiceConnectModal onClose={close} />}
      {openWindow === "friend" && <AddFriendDialog onClose={close} />}
      <CreateGroupModal isOpen={openWindow === "found"} onClose={close} onFounded={takeFounded} />
    </HomeContext>
  );
}
