import { useStore } from "zustand";
import { useOpenGuild, useRights, useServerSettings } from "../serverSettings";
import { shownFields } from "./generalFields";

/** The form's steps, and its fields as they show. */
export function useGeneralForm() {
  const form = useStore(useServerSettings().general);
  const guild = useOpenGuild((page) => page.guild);
  const disabled = !useRights((rights) => rights.canManageGuild);
  return { ...form, fields: shownFields(guild, form.edits), disabled };
}
