/*
 * Lets an operator start and stop voice nodes, migrate rooms and move members from a page at
 * /voice. Requests first pass the operator check and then wait for the nodes to open. A post picks
 * its entry in ACTIONS by the action field, runs it and leads back to the page, which shows the
 * new state.
 */
import type { Context, Hono } from "hono";
import { requireSession } from "../accounts/sessions";
import { isStaff } from "../accounts/users";
import { readFields } from "../kernel/forms";
import { isAskedHere, isTrustedOrigin } from "../kernel/origins";
import { found, refuse } from "../kernel/refusal";
import type { Service } from "../kernel/service";
import { controlsPage } from "./controlsPage";
import { moveMember } from "./guildEvents";
import { stopNode, type Voice } from "./voice";

type Action = (voice: Voice, fields: Record<string, unknown>) => void | Promise<void>;

const ACTIONS = new Map<unknown, Action>([
  ["start", ({ nodes }, fields) => nodes.start(nodes.named(String(fields.node)))],
  ["stop", (voice, fields) => stopNode(voice, voice.nodes.named(String(fields.node)))],
  ["migrate", migrate],
  [
    "move",
    ({ guildRooms }, { user, room, to }) =>
      moveMember(guildRooms, Number(user), Number(room), Number(to)),
  ],
]);

function migrate({ nodes, guildRooms, calls }: Voice, fields: Record<string, unknown>): void {
  // The form sends the prefix of the room set: dm.voice means calls, anything else guild rooms.
  const rooms = fields.kind === calls.prefix ? calls : guildRooms;
  // Form fields are text while rooms are kept under numbers, so "7" has to become 7 to be found.
  const room = found(rooms.rooms.get(Number(fields.room)));
  rooms.migrate(room, nodes.named(String(fields.node)), "manual_admin");
}

/** What the staff of a full service do to its voice rooms, for trying out how clients follow. */
export function voiceControls(site: Hono, service: Service, voice: Voice): void {
  site.use("/voice", async (context, next) => {
    requireOperator(service, context);
    await voice.nodes.open();
    await next();
  });
  site.get("/voice", (context) => context.html(controlsPage(service, voice)));
  site.post("/voice", async (context) => {
    const fields = Object.fromEntries(await readFields(context));
    await found(ACTIONS.get(fields.action))(voice, fields);
    // With 303 the browser fetches the page by GET, so reloading it doesn't repeat the action.
    return context.redirect("/voice", 303);
  });
}

/** Staff, or whoever sits at this machine; never the page of somebody else that is open there. */
function requireOperator(service: Service, context: Context): void {
  const { origin, host } = context.req.header();
  // Has to come before the check for this machine, which a foreign page open in a browser here
  // would pass too.
  if (origin !== service.origin && !isTrustedOrigin(origin, host)) throw refuse.right();
  if (isAskedHere(context)) return;
  if (!isStaff(requireSession(service, context).user)) throw refuse.right();
}
