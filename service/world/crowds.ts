/**
 * Worlds as large as clients get to see, for trials of speed. Each function fills a running service:
 *
 *     const running = await startTestService({ world: "demo" });
 *     const people = fillGuild(running.service, 1, 5000);
 *     const stop = changeStatuses(running.service, people, 200);
 */
import type { Id, UserStatus } from "../../src/core/records";
import { acceptFriendship, askForFriendship } from "../accounts/friends";
import { appear, changeStatus } from "../accounts/presence";
import { addUser, type User } from "../accounts/users";
import { openDialog } from "../dialogs/dialogs";
import { sendDm } from "../dialogs/dms";
import { dialogRoom, dialogs, participantIds } from "../dialogs/rows";
import { enlist } from "../guilds/members";
import { guilds } from "../guilds/rows";
import type { Service } from "../kernel/service";
import { storeFile } from "../kernel/uploads";
import { MINUTE_MS } from "../kernel/time";
import { attach } from "../messages/attachments";
import { draw } from "./pictures";
import { atTime } from "./talks";

const STATUSES: UserStatus[] = ["online", "idle", "dnd", "offline"];
/** One message in so many has a picture. */
const PICTURE_EVERY = 40;

/** Gives a guild so many more members; three of four are online. */
export function fillGuild(service: Service, guildId: Id, count: number): User[] {
  const guild = guilds(service).get(guildId)!;
  return Array.from({ length: count }, (_, place) => {
    const user = addStranger(service, `Гость ${place + 1}`);
    enlist(service, guild, user.id, user.createdAt);
    if (place % 4 > 0) appear(service, user);
    return user;
  });
}

/** Lets these people change their status by turns, so many a second, until the result is called. */
export function changeStatuses(
  service: Service,
  people: readonly User[],
  aSecond: number,
): () => void {
  const start = performance.now();
  let changed = 0;
  const timer = setInterval(() => {
    const due = ((performance.now() - start) / 1000) * aSecond;
    for (; changed < due; changed += 1) {
      const user = people[(changed * 7) % people.length]!;
      const next = STATUSES.indexOf(user.status) + 1;
      changeStatus(service, user, STATUSES[next % STATUSES.length]!);
    }
  }, 5);
  return () => clearInterval(timer);
}

/** Lets the people of a dialog write so many messages more, the last one a minute ago. */
export async function fillDialog(service: Service, dialogId: Id, count: number): Promise<void> {
  const dialog = dialogs(service).get(dialogId)!;
  const people = participantIds(dialog);
  const picture = draw({
    shape: "hills",
    colours: ["#6aa5c9", "#f0c27b"],
    width: 480,
    height: 320,
  });
  for (let place = 0; place < count; place += 1) {
    const then = atTime(service, service.now() - (count - place) * MINUTE_MS);
    const userId = people[Math.floor(place / 3) % people.length]!;
    const hasPicture = place % PICTURE_EVERY === PICTURE_EVERY - 1;
    const file = hasPicture && (await storeFile(service, picture));
    sendDm(then, dialog, userId, {
      content: `${place + 1}. ${"Тихо шуршат листья. ".repeat((place * 7) % 12)}`,
      files: file ? [attach(then, dialogRoom(dialogId), userId, file)] : [],
    });
  }
}

/** Gives somebody so many friends more, each of whom has written to him. */
export function fillDialogList(service: Service, userId: Id, count: number): void {
  for (let place = 0; place < count; place += 1) {
    const friend = addStranger(service, `Собеседник ${place + 1}`);
    acceptFriendship(service, askForFriendship(service, friend.id, userId));
    const dialog = openDialog(service, userId, friend.id);
    const then = atTime(service, service.now() - (count - place) * MINUTE_MS);
    sendDm(then, dialog, friend.id, { content: `Привет! Это письмо номер ${place + 1}.` });
  }
}

function addStranger(service: Service, username: string): User {
  return addUser(service, { username, email: `${username}@example.com`, passwordHash: "" });
}
