/*
 * Turns an entry of the call log into one sentence with its time. callLineText asks wordsOf for
 * the sentence, which picks the wording by the entry's type and resolves people through
 * activityUserName. That function is exported because names are also settled when an entry is
 * recorded, not only when it is drawn.
 */
import { formatDateTime } from "../../../core/dates";
import { callLogTimeOf } from "../../../core/dialogs/callLog";
import type { CallLogEntry } from "../../../core/dialogs/callLog";
import { getDialogParticipants } from "../../../core/dialogs/dialogPeople";
import { formatDisplayName } from "../../../core/people/userTag";
import { toId } from "../../../core/recordFields";
import type { Dialog, Id } from "../../../core/records";

const MINUTE_MS = 60_000;

type People = Pick<Dialog, "participants"> | null;

/** What the conversation says of a call or of people who came and went; null for what nobody has words for. */
export function callLineText(entry: CallLogEntry, dialog: People): string | null {
  const text = wordsOf(entry, dialog);
  const time = callLogTimeOf(entry);
  // A null from wordsOf passes through, so an unknown type never becomes a line of a bare date.
  return text && (time === null ? text : `${text} — ${formatDateTime(time)}`);
}

function wordsOf(entry: CallLogEntry, dialog: People): string | null {
  const caller = activityUserName(entry.fromUserId, dialog, entry.fromUserName);
  const actor = activityUserName(entry.actorUserId, dialog, entry.actorUserName);
  switch (entry.type) {
    case "ended":
      return `${caller} начал звонок, который продлился ${minutesOf(entry)} минут.`;
    case "missed":
      return `Вы пропустили звонок от ${caller}`;
    case "participant-added": {
      const names = (entry.participants ?? []).map(({ id, username }) =>
        activityUserName(id, dialog, username),
      );
      // With no participants the joined names are an empty string, and the general wording takes
      // their place.
      return `${actor} добавил(а) в группу ${names.join(", ") || "нового участника"}`;
    }
    case "participant-left": {
      const user = activityUserName(entry.userId, dialog, entry.userName);
      return entry.kicked ? `${actor} исключил(а) ${user} из группы` : `${user} покинул(а) группу`;
    }
    default:
      return null;
  }
}

/** Somebody's name now, or the one he had then. */
export function activityUserName(
  userId: Id | null | undefined,
  dialog: People,
  nameThen: string | null | undefined,
): string {
  const id = toId(userId);
  // Without an id nobody is matched; otherwise two missing ids would compare as equal.
  const person = getDialogParticipants(dialog).find((one) => id !== null && toId(one.id) === id);
  if (person) return formatDisplayName(person);
  // A name of spaces counts as no name, and " Глеб " is trimmed to "Глеб".
  return nameThen?.trim() ? formatDisplayName({ username: nameThen.trim() }) : "Участник";
}

function minutesOf({ startedAt, endedAt }: CallLogEntry): number {
  const length = startedAt && endedAt ? Number(new Date(endedAt)) - Number(new Date(startedAt)) : 0;
  // Rounded to whole minutes and never below one: 90 s is 1.5 and gives 2, 20 s gives 0 and is
  // raised to 1. A missing time makes the length 0, an unreadable one makes it NaN, and both end
  // as 1.
  return Math.max(1, Math.round(length / MINUTE_MS) || 0);
}
