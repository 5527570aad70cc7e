import { useMemo } from "react";
import { useStore } from "zustand";
import { toId } from "../../core/recordFields";
import type { Guild, UserSummary } from "../../core/records";
import { useSlice } from "../../core/useSlice";
import { readableColor } from "../../ui/people/readableColor";
import { UserName } from "../../ui/people/UserName";
import { useGuildPage } from "../page/guildPageContext";

interface Props {
  user: UserSummary | null;
}

interface AuthorNameProps extends Props {
  /** False inside what opens the profile itself. */
  interactive?: boolean;
}

/** Who wrote something, with the guild's tag and in the colour of the most senior role. */
export function AuthorName({ user, interactive }: AuthorNameProps) {
  const { guild, maps } = useGuildPage();
  const place = useSlice(guild, (state) => ({
    id: state.guild?.id,
    name: state.guild?.name,
    isPro: state.guild?.isPro,
    tag: state.guild?.tag,
    tagColor: state.guild?.tagColor,
  }));
  const member = useStore(maps, ({ memberMetaById }) => memberMetaById.get(toId(user?.id) ?? 0));
  const color = member?.color;
  const roles = member?.roles;

  const shown = useMemo(() => withGuildTag(user, place), [user, place]);
  const style = useMemo(() => (color ? { color: readableColor(color) } : undefined), [color]);
  const profileOptions = useMemo(
    () => ({
      roles: [...(roles ?? [])],
      hideRoles: false,
      guildId: place.id,
      guildName: place.name,
      guildIsPro: place.isPro,
    }),
    [roles, place],
  );
  return (
    <UserName
      user={shown}
      style={style}
      interactive={interactive}
      profileOptions={profileOptions}
    />
  );
}

/** Members appear with the tag of the guild that one is in, unless they wear another. */
function withGuildTag(
  user: UserSummary | null,
  guild: Pick<Guild, "tag" | "tagColor"> | null,
): UserSummary | null {
  if (!user || !guild?.tag) return user;
  const guildTagColor = guild.tagColor || null;
  const isTagged = user.guildTag === guild.tag && (user.guildTagColor ?? null) === guildTagColor;
  return isTagged ? user : { ...user, guildTag: guild.tag, guildTagColor };
}
