import { startTransition, useContext, useEffect, useLayoutEffect, useRef, useState } from "react";
import type { ReactNode } from "react";
import { useStore } from "zustand";
import { AuthContext } from "../core/session/AuthProvider";
import { DoneNotice } from "../ui/DoneNotice";
import { SettingsFrame } from "../ui/settings/SettingsFrame";
import { SettingsWindow } from "../ui/settings/SettingsWindow";
import { AccessActions } from "./access/AccessActions";
import { AccessTab } from "./access/AccessTab";
import { AchievementsTab } from "./achievements/AchievementsTab";
import { CategoriesTab } from "./categories/CategoriesTab";
import { GeneralActions } from "./general/GeneralActions";
import { GeneralTab } from "./general/GeneralTab";
import { DeletionDialog } from "./leaving/DeletionDialog";
import { LeaveDialog } from "./leaving/LeaveDialog";
import { useWayOut } from "./leaving/useWayOut";
import { InvitesTab } from "./invites/InvitesTab";
import { MembersTab } from "./members/MembersTab";
import { ModerationTab } from "./moderation/ModerationTab";
import type { GuildSource } from "./openGuild";
import { ProQuestion } from "./pro/ProQuestion";
import { RoleActions } from "./roles/RoleActions";
import { RolesTab } from "./roles/RolesTab";
import {
  createServerSettings,
  ServerSettingsContext,
  useRights,
  useServerSettings,
} from "./serverSettings";
import { SETTINGS_TABS } from "./settingsTabs";
import type { SettingsTabKey } from "./settingsTabs";
import { ShopTab } from "./shop/ShopTab";
import { GuildStickersTab } from "./stickers/GuildStickersTab";
import "./server-settings.css";

const BODIES: Readonly<Record<SettingsTabKey, () => ReactNode>> = {
  general: GeneralTab,
  roles: RolesTab,
  categories: CategoriesTab,
  access: AccessTab,
  invites: InvitesTab,
  users: MembersTab,
  stickers: GuildStickersTab,
  store: ShopTab,
  achievements: AchievementsTab,
  moderation: ModerationTab,
};

export interface ServerSettingsProps {
  /** Closed, the settings draw nothing and keep what they hold. */
  open: boolean;
  /** The page of the guild that they are about. Another guild needs settings of its own. */
  guild: GuildSource;
  /** They cover the page instead of lying over it as a dialog. */
  fullPage?: boolean;
  /** The tab of each opening; one that there isn't shows the menu alone. */
  initialTab?: string;
  /** Each new value asks whether to leave the guild, as soon as the settings are open. */
  requestLeaveOpenToken?: number;
  onClose: () => void;
}

/** A guild in its owner's hands. */
export default function ServerSettingsModal(props: ServerSettingsProps) {
  const { open, guild, requestLeaveOpenToken = 0 } = props;
  const session = useContext(AuthContext)!;
  const [settings] = useState(() => createServerSettings({ guild, session }));
  // Before the first paint: the tabs draw what the guild's page knows.
  useLayoutEffect(() => settings.start(), [settings]);
  useLayoutEffect(() => (open ? settings.open() : undefined), [settings, open]);

  useWayOut(settings, props.onClose);

  const heededRequest = useRef(0);
  useEffect(() => {
    if (!open || requestLeaveOpenToken === heededRequest.current) return;
    heededRequest.current = requestLeaveOpenToken;
    settings.leaving.getState().ask();
  }, [settings, open, requestLeaveOpenToken]);

  return (
    open && (
      <ServerSettingsContext value={settings}>
        <OpenSettings {...props} />
      </ServerSettingsContext>
    )
  );
}

function OpenSettings({ fullPage, initialTab = "", onClose }: ServerSettingsProps) {
  const { steps } = useServerSettings();
  const error = useStore(steps, (state) => state.error);
  const notice = useStore(steps, (state) => state.notice);
  const [tab, setTab] = useState<string>(initialTab.trim() || "general");
  const label = SETTINGS_TABS.find(({ key }) => key === tab)?.label;
  const canManageRoles = useRights((rights) => rights.canManageRoles);
  const Body = label && BODIES[tab as SettingsTabKey];
  return (
    <SettingsWindow
      fullPage={fullPage}
      title="Настройки сервера"
      note="Управляйте ролями, категориями и параметрами сервера."
      onClose={onClose}
    >
      <SettingsFrame
        label="Меню"
        groups={[{ title: "Меню", entries: SETTINGS_TABS }]}
        active={tab}
        // A heavy tab must not hold up the press on the next one.
        onChoose={(key) => startTransition(() => setTab(key))}
        error={error}
        actions={
          (tab === "general" && <GeneralActions />) ||
          (tab === "roles" && canManageRoles && <RoleActions />) ||
          (tab === "access" && <AccessActions />)
        }
      >
        {Body && (
          <>
            <h2 className="sr-only">{label}</h2>
            <Body />
          </>
        )}
      </SettingsFrame>
      <DoneNotice text={notice} onClose={() => steps.setState({ notice: null })} />
      <ProQuestion />
      <LeaveDialog />
      <DeletionDialog />
    </SettingsWindow>
  );
}
