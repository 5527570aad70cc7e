import { createGuild, getMyGuilds } from "../api/guilds";
import type { NewGuild } from "../api/guilds";
import { createOnce } from "../api/listedOnce";
import type { Guild } from "../records";

/** Without an answer the user's own guilds tell whether it stands: nobody gets two of them. */
export async function foundGuild(guild: NewGuild): Promise<Guild> {
  const known = await getMyGuilds();
  return createOnce({
    create: () => createGuild(guild),
    list: () => getMyGuilds({ force: true }),
    known,
    isMeant: ({ name }) => name === guild.name,
  });
}
