/*
 * Joins the list of channels and categories with the permissions of the one that is chosen. The
 * guild's page gives the items, the editor in the settings keeps the chosen key and its sheet, and
 * the effects here tie the two together: they offer new items, read the sheet again and save what
 * is left when the tab or the page goes.
 */
import { useEffect, useMemo } from "react";
import { useStore } from "zustand";
import { SettingsCard } from "../../ui/settings/SettingsCard";
import { RightsNote } from "../RightsNote";
import { useOpenGuild, useRights, useServerSettings } from "../serverSettings";
import { AccessItemList } from "./AccessItemList";
import { accessItemsOf } from "./accessItem";
import { RoleAccess } from "./RoleAccess";
import "./access.css";

/** What roles may do in one channel or category, other than everywhere else. */
export function AccessTab() {
  const { access } = useServerSettings();
  const categories = useOpenGuild((guild) => guild.categories);
  const channels = useOpenGuild((guild) => guild.channels);
  // Two effects below depend on items. A new array at each render would offer and load again each
  // time.
  const items = useMemo(() => accessItemsOf(categories, channels), [categories, channels]);
  const { itemKey, sheet, offer, leave } = useStore(access);
  const canManage = useRights((rights) => rights.canManageChannels);
  const canManageRoles = useRights((rights) => rights.canManageRoles);
  // Nothing is found once the chosen item is deleted; the hint then takes the place of the
  // permissions, even if a sheet is still there.
  const item = items.find(({ key }) => key === itemKey);

  useEffect(() => offer(items), [offer, items]);
  // The page reads its channels again when somebody has changed who may do what in them.
  useEffect(() => {
    if (canManage && canManageRoles && sheet) void sheet.getState().load();
  }, [canManage, canManageRoles, sheet, items]);
  // The last presses are saved, however the tab is left.
  useEffect(() => leave, [leave]);
  useEffect(() => {
    // Held in a constant, so that the listener taken away is the very one that was added.
    const saveLast = sheet?.getState().saveLast;
    if (!saveLast) return undefined;
    window.addEventListener("pagehide", saveLast);
    return () => window.removeEventListener("pagehide", saveLast);
  }, [sheet]);

  return (
    <div className="server-columns server-access">
      <SettingsCard title="Каналы и категории">
        {items.length === 0 ? (
          <p className="muted">Нет доступных каналов.</p>
        ) : (
          <AccessItemList items={items} />
        )}
      </SettingsCard>
      <SettingsCard title="Доступ по ролям">
        {!canManage && <RightsNote>У вас нет прав для изменения доступа.</RightsNote>}
        {item && sheet ? (
          <RoleAccess item={item} sheet={sheet} />
        ) : (
          <p className="muted">Выберите канал или категорию.</p>
        )}
      </SettingsCard>
    </div>
  );
}
