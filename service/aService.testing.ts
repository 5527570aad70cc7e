import { randomUUID } from "node:crypto";
import { io } from "socket.io-client";
import type { Guild, GuildMember, Id } from "../src/core/records";
import { hashPassword } from "./accounts/passwords";
import { addUser, type User } from "./accounts/users";
import type { Settings } from "./settings";
import { startService, type RunningService } from "./start";

/**
 * A service of the test's own, on a free port, without people unless `world` says otherwise:
 *
 *     const running = await startTestService();
 *     const anna = await running.person("Анна", { coinsBalance: 100 });
 *     await anna.post("/friends/request", { username: "Борис" });
 */
export interface TestService extends RunningService {
  /** Opens an account and signs it in. */
  person(username: string, more?: Partial<User>): Promise<Client>;
  /** Several at once: `const [anna, boris] = await running.people("Анна", "Борис")`. */
  people<Names extends string[]>(...names: Names): Promise<{ [K in keyof Names]: Client }>;
}

/** Somebody's browser: it keeps cookies and sends the CSRF token. */
export interface Client {
  /** The user's id. */
  readonly id: Id;
  /** Replies with the body; a refusal rejects with `Refused`. */
  get<T = unknown>(path: string): Promise<T>;
  post<T = unknown>(path: string, body?: unknown): Promise<T>;
  patch<T = unknown>(path: string, body?: unknown): Promise<T>;
  delete<T = unknown>(path: string): Promise<T>;
  /** Sends a file in the field "file", after the other fields. */
  upload<T = unknown>(path: string, file: File, fields?: Record<string, string>): Promise<T>;
  /** The answer itself, for headers and files; the path begins at the origin. */
  fetch(path: string, options?: RequestInit): Promise<Response>;
  /** Opens a connection with these cookies, for a page of the given origin: to the gateway or a voice node. */
  connect(pageOrigin?: string, address?: string): Promise<Connection>;
  readonly cookies: Map<string, string>;
}

export interface Connection {
  emit(event: string, payload?: unknown): void;
  /** Sends an event that asks for an acknowledgement. */
  ask<T = unknown>(event: string, payload?: unknown): Promise<T>;
  /** The first event of this name that no earlier call has taken and that the test accepts. */
  next<T = unknown>(event: string, accepts?: (payload: T) => boolean): Promise<T>;
  /** What has arrived so far and was not taken by `next`. */
  readonly received: { event: string; payload: unknown }[];
  /** Resolves once everything sent before has been handled. */
  settled(): Promise<void>;
  /** Resolves when the service ends the connection. */
  readonly ended: Promise<void>;
  close(): void;
}

export class Refused extends Error {
  constructor(
    readonly status: number,
    message: string,
  ) {
    super(message);
  }
}

/** For what a busy machine does late; whoever waits longer waits for nothing. */
export const PATIENCE_MS = 15_000;

export const PASSWORD = "correct horse";
/** Hashing is slow on purpose, and tests have no secrets. */
const PASSWORD_COST = 2;
let passwordHash: Promise<string> | undefined;

export async function startTestService(settings: Partial<Settings> = {}): Promise<TestService> {
  const running = await startService({ world: "empty", passwordCost: PASSWORD_COST, ...settings });
  const person: TestService["person"] = async (username, more = {}) => {
    passwordHash ??= hashPassword(PASSWORD, PASSWORD_COST);
    const email = `${randomUUID()}@example.com`;
    const given = { username, email, passwordHash: await passwordHash, ...more };
    return signIn(running.origin, addUser(running.service, given).email, PASSWORD);
  };
  return {
    ...running,
    person,
    people: async <Names extends string[]>(...names: Names) =>
      (await Promise.all(names.map((name) => person(name)))) as { [K in keyof Names]: Client },
  };
}

export async function signIn(origin: string, email: string, password: string): Promise<Client> {
  const client = newClient(origin);
  await client.post("/auth/login", { email, password });
  const { id } = await client.get<{ id: Id }>("/auth/me");
  return Object.assign(client, { id });
}

/** A new guild of the owner's, which the others have joined by invitation. */
export async function aGuild(owner: Client, ...members: Client[]): Promise<Guild> {
  const guild = await owner.post<Guild>("/guilds", { name: "Сад" });
  const { code } = await owner.post<{ code: string }>(`/invites/${guild.id}/create`, {});
  for (const member of members) await member.post(`/invites/join/${code}`);
  return guild;
}

/** The id of somebody's member record, which moderation goes by. */
export async function memberIdOf(by: Client, guild: Guild, { id }: Client): Promise<Id> {
  const members = await by.get<GuildMember[]>(`/guilds/${guild.id}/members`);
  return members.find((member) => member.user.id === id)!.id;
}

/** As little as counts for one. */
export function aPicture(name = "picture.png"): File {
  return new File([Buffer.from("\x89PNG", "latin1")], name, { type: "image/png" });
}

/** A browser in which nobody has signed in yet. */
export function newClient(origin: string): Client {
  const cookies = new Map<string, string>();
  const cookieHeader = (): string =>
    [...cookies].map(([name, value]) => `${name}=${value}`).join("; ");

  const fetchPath = async (path: string, options: RequestInit = {}): Promise<Response> => {
    const headers = new Headers(options.headers);
    if (cookies.size > 0) headers.set("cookie", cookieHeader());
    const csrf = cookies.get("csrf_token");
    if (csrf && !headers.has("x-csrf-token")) headers.set("x-csrf-token", csrf);
    const response = await fetch(origin + path, { redirect: "manual", ...options, headers });
    for (const cookie of response.headers.getSetCookie()) {
      const [, name = "", value = ""] = /^([^=]+)=([^;]*)/.exec(cookie) ?? [];
      if (value) cookies.set(name, value);
      else cookies.delete(name);
    }
    return response;
  };
  const send = async <T>(method: string, path: string, body?: BodyInit): Promise<T> => {
    const response = await fetchPath(`/api${path}`, { method, body });
    const text = await response.text();
    const reply = text ? (JSON.parse(text) as T & { message?: string }) : undefined;
    if (!response.ok) throw new Refused(response.status, reply?.message ?? "");
    return reply as T;
  };
  const json = (body: unknown): string | undefined =>
    body === undefined ? undefined : JSON.stringify(body);

  return {
    id: 0,
    cookies,
    fetch: fetchPath,
    get: (path) => send("GET", path),
    post: (path, body) => send("POST", path, json(body)),
    patch: (path, body) => send("PATCH", path, json(body)),
    delete: (path) => send("DELETE", path),
    upload(path, file, fields = {}) {
      const form = new FormData();
      for (const [name, value] of Object.entries(fields)) form.append(name, value);
      form.append("file", file);
      return send("POST", path, form);
    },
    connect: (pageOrigin = origin, address = origin) =>
      connect(address, { cookie: cookieHeader(), origin: pageOrigin }),
  };
}

async function connect(origin: string, extraHeaders: Record<string, string>): Promise<Connection> {
  const socket = io(origin, {
    transports: ["websocket"],
    forceNew: true,
    reconnection: false,
    extraHeaders,
  });
  const received: Connection["received"] = [];
  const waiting = new Set<() => void>();
  socket.onAny((event: string, payload: unknown) => {
    received.push({ event, payload });
    for (const look of waiting) look();
  });
  const ended = new Promise<void>((resolve) => void socket.once("disconnect", () => resolve()));
  await new Promise<void>((resolve, reject) => {
    socket.once("connect", resolve);
    socket.once("connect_error", reject);
  });

  const ask = <T>(event: string, payload?: unknown): Promise<T> =>
    socket.timeout(PATIENCE_MS).emitWithAck(event, payload ?? {}) as Promise<T>;
  return {
    received,
    ended,
    ask,
    emit: (event, payload) => void socket.emit(event, payload ?? {}),
    next: <T>(event: string, accepts: (payload: T) => boolean = () => true) =>
      new Promise<T>((resolve) => {
        const look = (): void => {
          const index = received.findIndex(
            (one) => one.event === event && accepts(one.payload as T),
          );
          if (index < 0) return;
          waiting.delete(look);
          resolve(received.splice(index, 1)[0]!.payload as T);
        };
        waiting.add(look);
        look();
      }),
    settled: () => ask("presence.heartbeat"),
    close: () => void socket.close(),
  };
}
