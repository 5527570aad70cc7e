/*
 * Fills a service with the demo world: first people, then friendships, stickers and guilds, then
 * the conversations held in them, and last the requests and staff matters that stay open. Two
 * views of one service are in use, `present` and a copy whose clock stands seven days back, so the
 * setting is a week old while each line of talk brings its own time. The order matters, because
 * later steps look up people, guilds and channels that earlier ones have made.
 */
import { acceptFriendship, askForFriendship } from "../accounts/friends";
import { recognizedGames } from "../admin/games";
import { openDialog } from "../dialogs/dialogs";
import { createGroup } from "../dialogs/groups";
import { dialogRoom } from "../dialogs/rows";
import { roomOf } from "../guilds/announce";
import { channelsOf } from "../guilds/channels";
import { inviteUser } from "../guilds/invites";
import type { Service } from "../kernel/service";
import { DAY_MS, HOUR_MS } from "../kernel/time";
import { storePicture } from "../kernel/uploads";
import { addPack, addSticker } from "../stickers/packs";
import { CONVERSATIONS, type Room } from "./conversations";
import { foundNight, foundTea } from "./homeGuilds";
import { linesOf } from "./lines";
import { settlePeople, type People } from "./people";
import { draw, type Drawing } from "./pictures";
import { foundPublicGuilds } from "./publicGuilds";
import { leaveStaffMatters } from "./staffMatters";
import { atTime, inChannel, inDialog, talk } from "./talks";

/** People, guilds and conversations to look around in, made by the functions that users' requests run. */
export async function buildFirstWorld(present: Service): Promise<void> {
  const service = atTime(present, present.now() - 7 * DAY_MS);
  const people = await settlePeople(service);
  befriend(service, people);
  await addStickers(service);
  recognizedGames(service).insert({
    name: "Северный предел",
    exe: "northern-reach.exe",
    active: true,
  });

  const night = await foundNight(service, people);
  const tea = await foundTea(service, people);
  await foundPublicGuilds(service, people);
  const groups = ["Анна", "Борис", "Вера", "Глеб"].map((name) => people(name).id);
  const hike = createGroup(atTime(present, present.now() - 4 * DAY_MS), groups, {
    name: "Поход в субботу",
    allowInvitesByParticipants: true,
  });

  for (const room of Object.keys(CONVERSATIONS) as Room[]) {
    // The key of a room tells its kind: "guild / channel" is a channel, "one + other" a dialog of
    // two, and anything else the group. Without " / " in the key, `name` stays undefined.
    const [place = "", name] = room.split(" / ");
    const lines = linesOf(room, present.now());
    if (name) {
      const guild = place === night.name ? night : tea;
      // The channel is found by its name alone, so a key in CONVERSATIONS must spell it exactly as
      // homeGuilds.ts does.
      const channel = channelsOf(service, guild).find((one) => one.name === name)!;
      // talk gets `present`, not the copy from a week ago: it compares its clock with the time of
      // each line, and with the older clock every line after that would count as new.
      await talk(present, people, roomOf(channel.id), lines, inChannel(channel));
    } else {
      const [one, other] = place.split(" + ");
      // A key without " + " leaves `other` undefined; `pair` is then undefined as well and the
      // hike group is taken instead.
      const pair = other && openDialog(service, people(one!).id, people(other).id);
      const dialog = pair || hike;
      await talk(present, people, dialogRoom(dialog.id), lines, inDialog(dialog));
    }
  }
  // Nobody accepts this request or the invitation after it, so both are still waiting when Анна
  // and Борис sign in.
  askForFriendship(atTime(present, present.now() - HOUR_MS), people("Дина").id, people("Анна").id);
  inviteUser(atTime(present, present.now() - HOUR_MS), tea, people("Вера").id, people("Борис").id);
  leaveStaffMatters(present, people);
}

function befriend(service: Service, people: People): void {
  const pairs = ["Анна Борис", "Анна Вера", "Анна Глеб", "Борис Вера", "Вера Дина"];
  for (const pair of pairs) {
    // The first of the pair asks and the friendship is accepted at once. Дина and Анна must not be
    // listed here, since their request has to stay open.
    const [one, other] = pair.split(" ").map((name) => people(name).id);
    acceptFriendship(service, askForFriendship(service, one!, other!));
  }
}

async function addStickers(service: Service): Promise<void> {
  const pack = addPack(service, { userId: null, guildId: null }, "Ночные");
  const stickers: [Drawing["shape"], string, string, Drawing["colours"]][] = [
    ["moon", "Спокойной ночи", "🌙", ["#3b3a8f", "#8f7be0"]],
    ["cup", "Перерыв", "☕", ["#b5714b", "#efc48d"]],
    ["hills", "В путь", "⛰️", ["#3f8f7a", "#cfe08a"]],
  ];
  for (const [shape, name, emoji, colours] of stickers) {
    const path = await storePicture(service, draw({ shape, colours }));
    addSticker(service, pack, { path, name, emoji });
  }
}
