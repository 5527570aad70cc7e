/*
 * Leaves work behind for staff, each piece written through a copy of the service whose clock
 * stands at an earlier hour or minute. It has to run after the conversations, since the report
 * needs a message that Егор has already sent; buildFirstWorld therefore calls it last. The test
 * counts what is written here.
 */
import { askForGame } from "../admin/games";
import { reportMessage } from "../admin/reports";
import { writeLog } from "../admin/systemLog";
import { openTicket, writeToTicket } from "../admin/tickets";
import { dms } from "../dialogs/rows";
import type { Service } from "../kernel/service";
import { HOUR_MS, MINUTE_MS } from "../kernel/time";
import type { People } from "./people";
import { atTime } from "./talks";

/** What waits for staff: tickets, a report, a game to decide on, and the log. */
export function leaveStaffMatters(present: Service, people: People): void {
  const hoursAgo = (hours: number): Service => atTime(present, present.now() - hours * HOUR_MS);
  const [anna, boris, dina] = [people("Анна").id, people("Борис").id, people("Дина").id];

  // The hours have to fall from call to call for the ticket to read in order: asked 50 hours ago,
  // answered by Анна at 48, thanked for at 47.
  const answered = openTicket(
    hoursAgo(50),
    boris,
    "Не приходит письмо",
    "Здравствуйте! Меняю адрес, а письмо с подтверждением не приходит.",
  );
  writeToTicket(hoursAgo(48), answered, anna, "Здравствуйте! Отправили ещё раз, проверьте «Спам».");
  writeToTicket(hoursAgo(47), answered, boris, "Нашлось, спасибо!");
  openTicket(
    hoursAgo(2),
    dina,
    "Пропадает звук в комнате",
    "Порядок такой:\n  1. захожу в «Рейд»;\n  2. включаю трансляцию;\n  3. через минуту меня не слышно.\n\nПомогает только выйти и зайти снова.",
  );

  // Takes the first message by Егор in the table, so he must have written in some dialog. The
  // report's 90 hours are a fixed number; if his line moves to a later time, it could come to be
  // older than the message.
  const offer = dms(present).find((dm) => dm.userId === people("Егор").id)!;
  const description = "Пишет то же самое всем подряд.";
  reportMessage(hoursAgo(90), offer, dina, { reason: "spam", description });
  askForGame(hoursAgo(5), people("Глеб").id, {
    name: "Тихая гавань",
    note: "Играем в неё по воскресеньям.",
    steamUrl: "https://store.example/quiet-harbour",
  });

  const context = { url: "/guilds/1", userAgent: "Mozilla/5.0 (X11; Linux x86_64)" };
  // Oldest first, as minutes before the present. `as const` keeps the levels as literal types,
  // which plain strings would lose.
  for (const [minutes, level, source, type, message] of [
    [190, "info", "guild_voice", "voice_runtime_event", "sonveil_started"],
    [150, "warn", "guild_voice", "voice_runtime_event", "sonveil_degraded"],
    [95, "error", "ui", "unhandled_promise", "Request failed with status code 500"],
    [40, "info", "dm_voice", "dm_voice_event", "reconnected"],
    [12, "warn", "ui", "image_failed", "Картинка не загрузилась"],
  ] as const) {
    const then = atTime(present, present.now() - minutes * MINUTE_MS);
    // The type of the event goes into the context, next to the address and browser that all five
    // entries share.
    writeLog(then, { level, source, message, context: { type, ...context } });
  }
}
