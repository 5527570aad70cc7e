/*
 * Sends unfitting input to a running service and checks that it is answered or refused without
 * lasting damage. Endpoints and events are not listed by hand: the sections register on recorders,
 * and the paths and field shapes they declare are what the tests build their requests from. One
 * service, its clients and one spy on console.error are shared by the tests, so what an earlier
 * test leaves behind is seen by the later ones. The two that send the widest mix of input come
 * last, each ending in a soundness check.
 */
import { afterAll, beforeAll, expect, test, vi, type MockInstance } from "vitest";
import { z } from "zod";
import type { Api } from "./kernel/api";
import type { Gateway } from "./kernel/gateway";
import { World } from "./kernel/world";
import { SECTIONS } from "./sections";
import {
  aPicture,
  signIn,
  startTestService,
  type Client,
  type Connection,
  type TestService,
} from "./aService.testing";
import { guardedActions } from "./guardedActions.testing";
import { processorTime } from "./processorTime.testing";
import { DEMO_PASSWORD } from "./world/demoAccounts";

/** Whatever a field may hold; enough of it fits somewhere to get past the first checks. */
const VALUES: unknown[] = [
  1,
  "текст",
  null,
  [],
  -1,
  "",
  true,
  { id: 1 },
  1.5,
  "\0\ud800",
  [1, 2],
  1e308,
  "https://example.com/",
  [{ id: 1, position: 1 }],
  "x".repeat(5000),
  "🔥",
  [{ roleId: 1, allow: ["message.send"], deny: [] }],
];
/** Every other one names a record of the first world. */
const SEGMENTS = ["1", "9".repeat(30), "2", "%00", "3", "..%2f..%2f", "4", "%ff"];
/** How often each endpoint and event is tried. */
const ROUNDS = 6;
/**
 * Sent as they stand, not through JSON.stringify: valid JSON that is no record, JSON that breaks
 * off, and nesting 5000 deep.
 */
const BODIES = ["null", "[]", "1", "{", "[".repeat(5000)];

interface Endpoint {
  method: string;
  path: string;
  shape: z.ZodRawShape;
  caller: "open" | "signedIn" | "staff";
}

let running: TestService;
let anna: Client;
let boris: Client;
/** Whatever the service didn't expect ends up there. */
let complaint: MockInstance;
beforeAll(async () => {
  // The spy is set before the service starts, so complaints during the start count too. It still
  // prints, since no other implementation is given.
  complaint = vi.spyOn(console, "error");
  running = await startTestService({ world: "demo" });
  anna = await signIn(running.origin, "anna@velmora.test", DEMO_PASSWORD);
  boris = await signIn(running.origin, "boris@velmora.test", DEMO_PASSWORD);
});
afterAll(async () => {
  complaint.mockRestore();
  await running.close();
});

/** What a disk would hold, to which only changes were added. */
const kept = new World();

function textOf(world: World): string {
  world.forgetWritten();
  return world.takeChanges();
}

/** Nothing unexpected was printed, all changes are kept, and others go on as before. */
async function expectSoundness(): Promise<void> {
  // The spy is never cleared between tests, so a complaint from an earlier test fails here as
  // well. The router's onError prints there whatever is neither a Refusal nor a ZodError.
  expect(complaint.mock.calls).toEqual([]);
  // Must come before textOf, which takes the changes of the running world itself and would leave
  // none to add here. The kept world lives on between calls, so each call adds only what came
  // since the last.
  kept.restore(running.service.world.takeChanges());
  expect(textOf(kept)).toBe(textOf(running.service.world));
  // Somebody new is used because the requests before may have altered or deleted what Anna and
  // Boris had.
  const newcomer = await running.person("Ева");
  await newcomer.post("/guilds", { name: "Сад" });
  await (await newcomer.connect()).settled();
}

function endpoints(): Endpoint[] {
  const declared: Endpoint[] = [];
  const noting = (caller: Endpoint["caller"]) => {
    // The second argument is a handler where no fields are declared; such an endpoint is noted
    // with an empty shape. Handlers themselves are dropped, so nothing is run.
    const note = (method: string) => (path: string, shape: z.ZodRawShape | (() => void)) =>
      void declared.push({ method, path, caller, shape: typeof shape === "object" ? shape : {} });
    return { get: note("GET"), post: note("POST"), patch: note("PATCH"), delete: note("DELETE") };
  };
  // Has the three kinds of caller but no router, so answers put on the router directly are not
  // collected.
  const api = { open: noting("open"), signedIn: noting("signedIn"), staff: noting("staff") };
  for (const section of SECTIONS) section.endpoints?.(api as unknown as Api);
  return declared;
}

function events(): [name: string, shape: z.ZodRawShape][] {
  const declared = new Map<string, z.ZodRawShape>();
  const gateway = {
    on: (name: string, shape: z.ZodRawShape | (() => void)) =>
      void declared.set(name, typeof shape === "object" ? shape : {}),
    onConnected() {},
  } as unknown as Gateway;
  // Sections get a copy with an empty world of its own, so that registering a second time leaves
  // the running world alone.
  const service = { ...running.service, world: new World() };
  for (const section of SECTIONS) section.events?.(gateway, service);
  return [...declared];
}

/** Records with what the fields take, and some with anything in them. */
function records(shape: z.ZodRawShape): object[] {
  const fields = Object.entries(shape).map(([name, field]) => {
    // With "any", a type that JSON Schema can't express gives an open schema instead of throwing.
    const written = JSON.stringify(z.toJSONSchema(field as z.ZodType, { unrepresentable: "any" }));
    const words = [...written.matchAll(/"enum":(\[.*?\])/g)].flatMap(
      ([, list]) => JSON.parse(list!) as unknown[],
    );
    // Words of an enum are tried along with the general values, as hardly any of those would fit
    // such a field. If nothing fits, the index below becomes NaN, the value undefined, and
    // JSON.stringify leaves the field out.
    const fitting = [...words, ...VALUES].filter((value) => z.safeParse(field, value).success);
    return { name, fitting };
  });
  return Array.from({ length: ROUNDS }, (_, round) => {
    // Of six rounds, those numbered 2 and 5 ignore what the fields take.
    const isOdd = round % 3 === 2;
    return Object.fromEntries(
      fields.map(({ name, fitting }, place) => {
        const values = isOdd ? VALUES : fitting;
        // The step of 5 gives neighbouring fields different values: in round 2 the first three
        // fields take entries 2, 7 and 12 of VALUES, which are null, a record and an address.
        return [name, values[(round + place * 5) % values.length]];
      }),
    );
  });
}

/** Without the client's cookie jar, which would take what a sign-in answers. */
async function send(
  { method, path }: Endpoint,
  as: Client | null,
  round = 0,
  body?: BodyInit,
): Promise<number> {
  const address = path.replace(/:\w+/g, () => SEGMENTS[round % SEGMENTS.length]!);
  // JSON.stringify writes a lone surrogate as an escape; encodeURIComponent would throw on the
  // bare one.
  const odd = encodeURIComponent(JSON.stringify(VALUES[round % VALUES.length]).slice(0, 99));
  const query = ["limit", "beforeId", "offset", "url", "token"].map((name) => `${name}=${odd}`);
  // Cookie and header both say "0", which satisfies checkCsrf. A stranger is thus refused for
  // having no session, not for a missing token.
  const cookies = as
    ? [...as.cookies].map(([name, value]) => `${name}=${value}`)
    : ["csrf_token=0"];
  const headers = {
    cookie: cookies.join("; "),
    "x-csrf-token": as?.cookies.get("csrf_token") ?? "0",
  };
  const request = { method, headers, body };
  const response = await fetch(`${running.origin}/api${address}?${query.join("&")}`, request);
  await response.arrayBuffer();
  return response.status;
}

test("every endpoint asks who is there", async () => {
  const guarded = endpoints().filter(({ caller }) => caller !== "open");
  // Gives back the endpoints that answered with anything but the expected refusal. No body is
  // needed, since the caller is identified before the body is read.
  const passed = async (as: Client | null, refusal: number, among: Endpoint[]) => {
    const statuses = await Promise.all(among.map((endpoint) => send(endpoint, as)));
    return among.filter((_, index) => statuses[index] !== refusal);
  };
  expect(await passed(null, 401, guarded)).toEqual([]);
  const forStaff = guarded.filter(({ caller }) => caller === "staff");
  expect(await passed(boris, 403, forStaff)).toEqual([]);
});

/** In a guild these are everybody's own business. */
const FOR_MEMBERS = [
  "POST /guilds/:id/join",
  "POST /guilds/:id/leave",
  "POST /guilds/:id/store/donate",
  "POST /invites/join/:code",
  "POST /invites/:inviteId/accept",
  "POST /invites/:inviteId/reject",
  "POST /channels/:id/read",
];

test("what takes a right is refused to a mere member, and done for who has it", async () => {
  const { owner, member, requests, events: sent } = await guardedActions(running);
  const [hers, his] = [await member.connect(), await owner.connect()];
  const answers: unknown[] = [];
  for (const [name, payload] of sent) {
    // Only this message counts as a refusal; any other error means that the right itself was not
    // what stopped the caller.
    const ask = async (who: Connection): Promise<boolean> =>
      (await who.ask<{ error?: string }>(name, payload)).error === "Недостаточно прав.";
    answers.push([name, await ask(hers), await ask(his)]);
  }
  for (const [method, path, body] of requests) {
    const ask = async (who: Client): Promise<boolean> => {
      const given = body instanceof FormData ? body : body && JSON.stringify(body);
      const { status } = await who.fetch(`/api${path}`, { method, body: given });
      // Not found counts as refused too, so the owner's requests must name things that exist.
      return status === 403 || status === 404;
    };
    // The member has to ask first: the owner's request is really carried out and may remove what
    // it names.
    answers.push([`${method} ${path}`, await ask(member), await ask(owner)]);
  }
  const asked = [...sent.map(([name]) => name), ...requests.map((one) => `${one[0]} ${one[1]}`)];
  expect(answers).toEqual(asked.map((action) => [action, true, false]));

  // A changing endpoint below these paths must be among the guarded requests or in FOR_MEMBERS, so
  // a new one fails here until it is placed. The closing slash leaves out plain "/guilds".
  const changesGuilds = /^\/(guilds|channels|channel-categories|roles|invites|messages)\//;
  const unasked = endpoints().filter(({ method, path }) => {
    // Turns "/guilds/:id/join" into a pattern that "/guilds/7/join" matches, as the requests carry
    // real ids.
    const address = new RegExp(`^${path.replace(/:\w+/g, "[^/]+")}$`);
    const isAsked = requests.some((one) => one[0] === method && address.test(one[1]));
    return method !== "GET" && changesGuilds.test(path) && !isAsked;
  });
  expect(unasked.map(({ method, path }) => `${method} ${path}`).toSorted()).toEqual(
    FOR_MEMBERS.toSorted(),
  );
});

/**
 * Each costs far more than its length where something is done with it before that is looked at. They are in one piece,
 * as they would come; otherwise the first field would pay for their joining.
 */
const ENDLESS = [
  "a\u0323\u0307".repeat(1_000_000),
  "👨\u200d".repeat(1_000_000),
  `https://${"ы".repeat(1_000_000)}`,
  `${"a@".repeat(1_000_000)}a`,
].map((text) => Buffer.from(text).toString());

test("a text of a million letters holds nobody", () => {
  const shapes = [...endpoints().map(({ path, shape }) => [path, shape] as const), ...events()];
  const slow = shapes.flatMap(([name, shape]) =>
    Object.entries(shape).flatMap(([field, type]) => {
      const start = processorTime();
      for (const text of ENDLESS) z.safeParse(type, text);
      // The limit is for all four texts together. Whether they are accepted doesn't matter, only
      // what the check costs.
      const isSlow = processorTime() - start > 500;
      return isSlow ? `${name}: ${field}` : [];
    }),
  );
  expect(slow).toEqual([]);
});

test("a form takes no file's length", async () => {
  const username = "a".repeat(2_000_000);
  await expect(anna.post("/friends/request", { username })).rejects.toMatchObject({ status: 413 });
  // Bodies with a picture field are read by readJsonWithPictures, others by readJson, so a similar
  // length may end in another status.
  const image = `data:image/png;base64,${"A".repeat(2_000_000)}`;
  await expect(anna.post("/guilds", { name: "Сад", image })).rejects.toMatchObject({ status: 400 });
});

test("events of any content are handled or refused", async () => {
  const live = await anna.connect();
  for (const [name, shape] of events()) {
    const payloads = [...records(shape), ...VALUES];
    const answers = await Promise.all(payloads.map((payload) => live.ask(name, payload)));
    // A refusal is an answer as well; only null fails. The name stands beside the result so that a
    // failure tells which event it was.
    expect([name, answers.every((answer) => answer !== null)]).toEqual([name, true]);
  }
  await expectSoundness();
});

test("requests of any content are answered", async () => {
  // What takes most away comes last.
  const order = ["GET", "PATCH", "POST", "DELETE"];
  // Within a method longer paths go first, so that "/guilds/:id" is deleted after what lies below
  // it.
  const sorted = endpoints().toSorted(
    (a, b) => order.indexOf(a.method) - order.indexOf(b.method) || b.path.length - a.path.length,
  );
  const form = new FormData();
  form.append("packName", "Ночные");
  form.append("file", aPicture("\0/../\ud800.png"));
  for (const [index, endpoint] of sorted.entries()) {
    const written = records(endpoint.shape).map((record) => JSON.stringify(record));
    // Uploads are among those without declared fields.
    const hasFields = Object.keys(endpoint.shape).length > 0;
    // Six records and one more body make seven requests, and the place of each also picks its path
    // segment and query in send.
    const bodies = [...written, hasFields ? BODIES[index % BODIES.length] : form];
    const isRead = endpoint.method === "GET";
    const as = endpoint.caller === "open" ? null : anna;
    // Fetch throws on a GET with a body, so reads get none and differ only in path and query.
    const statuses = await Promise.all(
      bodies.map((body, round) => send(endpoint, as, round, isRead ? undefined : body)),
    );
    // Any refusal will do, but 500 and above means that something was not foreseen.
    expect([endpoint.path, Math.max(...statuses) < 500]).toEqual([endpoint.path, true]);
  }
  await expectSoundness();
});
