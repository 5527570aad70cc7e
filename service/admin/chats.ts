/*
 * Lets staff search dialogs and text channels and read the messages in them. Both searches narrow
 * the rows by name first and cut the list to `MOST_FOUND` after that, so that a match far down is
 * not lost. Reading takes the id of one dialog or channel, looks it up and hands its messages to
 * `newestOf`. Records are made for the staff member who asks, by `call.user.id`.
 */
import type { Id } from "../../src/core/records";
import { summaryById } from "../accounts/users";
import { dmRecord } from "../dialogs/dms";
import { dialogs, dms, participantIds, type DmRow } from "../dialogs/rows";
import { messagesIn } from "../guilds/history";
import { messageRecord } from "../guilds/messages";
import { channels, guilds } from "../guilds/rows";
import type { Api } from "../kernel/api";
import { found } from "../kernel/refusal";
import type { Service } from "../kernel/service";
import { newestOf } from "../messages/pages";
import { MOST_FOUND, searched } from "./search";

/** Staff read along when somebody complains; nobody hears of it. */
export const chatAdministration = {
  endpoints({ staff }: Api): void {
    // Reversed so that the dialogs at the end of the table win when too many match. A dialog
    // without a name can still be found by its participants.
    staff.get("/admin/chats/dialogs", (call) => {
      const { service } = call;
      return dialogs(service)
        .all()
        .toReversed()
        .map((row) => ({
          id: row.id,
          name: row.name,
          participants: participantIds(row).map((id) => summaryById(service, id)),
        }))
        .filter(({ name, participants }) =>
          [name ?? "", ...participants.map(({ username }) => username)].some(searched(call)),
        )
        .slice(0, MOST_FOUND)
        .map((dialog) => {
          // Looked up after the cut, so only for the dialogs that are returned. A dialog without
          // messages gets no `lastMessage`.
          const last = messagesOf(call.service, dialog.id).at(-1);
          return { ...dialog, lastMessage: last && dmRecord(call.service, last, call.user.id) };
        });
    });
    staff.get("/admin/chats/channels", (call) =>
      channels(call.service)
        .filter(({ type }) => type !== "voice")
        .map(({ id, name, guildId }) => {
          // Counts on each channel having its guild: a channel left without one would make the
          // whole search fail.
          return { id, name, guild: { name: guilds(call.service).get(guildId)!.name } };
        })
        .filter(({ name, guild }) => [name, guild.name].some(searched(call)))
        .slice(0, MOST_FOUND),
    );
    staff.get("/admin/chats/dialogs/:id/messages", (call) => {
      const dialog = found(dialogs(call.service).get(call.id("id")));
      return newestOf(call, messagesOf(call.service, dialog.id), 200).map((dm) =>
        dmRecord(call.service, dm, call.user.id),
      );
    });
    staff.get("/admin/chats/channels/:id/messages", (call) => {
      const channel = found(channels(call.service).get(call.id("id")));
      return newestOf(call, messagesIn(call.service, channel.id), 200).map((message) => {
        // Reshaped for this list: the author goes out as `user`, and the single `fileUrl` as a
        // list of one attachment or none.
        const { author, fileUrl, ...record } = messageRecord(call.service, message, call.user.id);
        return { ...record, user: author, attachments: fileUrl ? [{ fileUrl }] : [] };
      });
    });
  },
};

/** All of them, whoever has deleted some for himself. */
function messagesOf(service: Service, dialogId: Id): DmRow[] {
  return dms(service).where("dialogId", dialogId);
}
