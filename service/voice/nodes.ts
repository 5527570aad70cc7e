import { createServer, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import type { Connection, Gateway } from "../kernel/gateway";
import { found } from "../kernel/refusal";
import type { Service } from "../kernel/service";
import { isLoopback } from "../settings";
import type { MediaServer } from "./media/mediaServer";

/** Where rooms and calls run. The first one is spoken to over the gateway, the others have a port of their own. */
export interface VoiceNode {
  readonly id: string;
  readonly region: string;
  /** Null while the node is down. */
  running: { gateway: Gateway; media: MediaServer; http: Server | null } | null;
}

const PLACES = [
  { id: "voice-msk-1", region: "moscow" },
  { id: "voice-nsk-2", region: "novosibirsk" },
];
/** The second node counts as farther away, so that clients agree on an order. */
const FAR_AWAY_MS = 40;

const PING = "/api/voice/ping";
/** Pings come from pages of other addresses, and there is nothing to read in the answer. */
export const PING_HEADERS = { "Access-Control-Allow-Origin": "*", "Cache-Control": "no-store" };

/** The voice nodes of one service. They open with the first who asks, since most tests never do. */
export class VoiceNodes {
  readonly all: VoiceNode[] = PLACES.map((place) => ({ ...place, running: null }));
  readonly #hosts = new WeakMap<object, string>();
  #opening: Promise<void> | null = null;
  #isClosed = false;

  constructor(
    private readonly service: Service,
    private readonly gateway: Gateway,
    /** Teaches the gateway of a node the events of the voice. */
    private readonly declare: (gateway: Gateway) => void,
  ) {}

  open(): Promise<void> {
    this.#opening ??= this.#openAll();
    return this.#opening;
  }

  /** Resolves at once unless the nodes are just opening: whoever comes later has to wait for his turn. */
  get opened(): Promise<void> {
    return this.#opening ?? Promise.resolve();
  }

  async start(node: VoiceNode): Promise<void> {
    if (node.running || this.#isClosed) return;
    const { host } = this.service.settings;
    // Loaded late: it takes half a second.
    const { MediaServer: server } = await import("./media/mediaServer");
    const media = await server.open({ onlyHere: isLoopback(host) });
    const isFirst = node === this.all[0];
    const gateway = isFirst ? this.gateway : this.gateway.branch();
    const http = isFirst ? null : await this.#listen(gateway, host);
    node.running = { gateway, media, http };
  }

  /** Without a word to anybody, as a node fails. */
  async stop(node: VoiceNode): Promise<void> {
    const { running } = node;
    node.running = null;
    running?.media.close();
    if (running?.http) await running.gateway.close();
  }

  async close(): Promise<void> {
    this.#isClosed = true;
    // Those that could not open need no closing.
    await this.#opening?.catch(() => {});
    await Promise.all(this.all.map((node) => this.stop(node)));
  }

  /** The first of the preferred nodes that is up, or any. */
  choose(preferred: string[]): VoiceNode | undefined {
    const up = this.all.filter((node) => node.running);
    const wanted = preferred.map((id) => up.find((node) => node.id === id));
    return wanted.find((node) => node) ?? up[0];
  }

  named(id: string): VoiceNode {
    return found(this.all.find((node) => node.id === id));
  }

  /** The node whose signalling runs over this gateway. */
  at(gateway: Gateway): VoiceNode | undefined {
    return this.all.find((node) => node.running?.gateway === gateway);
  }

  /** Remembers the name under which the user's browser reaches the gateway. */
  greet({ session, socket }: Connection): void {
    const { host } = socket.handshake.headers;
    if (host) this.#hosts.set(session, host);
  }

  /** Cookies belong to a host name, so a client has to find every node under the name that it uses itself. */
  addressFor(node: VoiceNode, session: object): string {
    const host = this.#hosts.get(session) ?? new URL(this.service.origin).host;
    const http = node.running?.http;
    if (!http) return `http://${host}`;
    return `http://${host.replace(/:\d+$/, "")}:${(http.address() as AddressInfo).port}`;
  }

  async #openAll(): Promise<void> {
    try {
      await Promise.all(this.all.map((node) => this.start(node)));
    } catch (error) {
      // Whoever asks next tries again.
      this.#opening = null;
      throw error;
    }
  }

  async #listen(gateway: Gateway, host: string): Promise<Server> {
    const http = createServer((request, response) => {
      const isPing = request.url?.split("?")[0] === PING;
      setTimeout(() => response.writeHead(isPing ? 204 : 404, PING_HEADERS).end(), FAR_AWAY_MS);
    });
    this.declare(gateway);
    gateway.attach(this.service, http);
    await new Promise<void>((resolve, reject) => {
      http.once("error", reject);
      http.listen(0, host, resolve);
    });
    return http;
  }
}
