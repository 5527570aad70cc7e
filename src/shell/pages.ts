import type { ReactNode } from "react";
import { matchPath } from "react-router";
import { clientPart } from "../ui/clientPart";
import type { ClientPart } from "../ui/clientPart";

const homePage = clientPart("homepage-route", () => import("../home/HomePage"));
/** One page for both addresses: its list of dialogs stays while the open one changes. */
const dmPage = clientPart("dm-route", () => import("../dm/DMPage"));

/** The pages inside the signed-in frame, by path. */
export const FRAME_PAGES: readonly { path: string; page: ClientPart }[] = [
  { path: "/homepage", page: homePage },
  { path: "/guilds", page: clientPart("groups-route", () => import("../directory/GroupsPage")) },
  {
    path: "/settings",
    page: clientPart("settings-route", () => import("../account/SettingsPage")),
  },
  { path: "/store", page: clientPart("store-route", () => import("../store/StorePage")) },
  { path: "/support", page: clientPart("support-route", () => import("../support/SupportPage")) },
  { path: "/dm", page: dmPage },
  { path: "/dm/:id", page: dmPage },
  { path: "/guilds/:id", page: clientPart("guild-route", () => import("../guild/GuildPage")) },
  { path: "/apanel", page: clientPart("admin-route", () => import("../admin/AdminPanel")) },
];

export const inviteJoinPage = clientPart("invite-route", () => import("../guild/InviteJoinPage"));

/** Loads the frame together with the first page, so that both appear at the same time. */
export const frame = clientPart<{ children: ReactNode }>("frame", async () => {
  const [layout] = await Promise.all([import("./AppLayout"), firstPage().load()]);
  return layout;
});

/** The page of the current address, or the home page, which opens after a sign-in. */
function firstPage(): ClientPart {
  const { pathname } = window.location;
  return FRAME_PAGES.find(({ path }) => matchPath(path, pathname))?.page ?? homePage;
}
