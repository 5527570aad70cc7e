import { createHash, randomBytes } from "node:crypto";
import { ATTRIBUTE, writeAddress, writeStun, type Address, type StunMessage } from "./stun";

/** How datagrams reach a client: straight, or wrapped up by the relay. */
export interface Path extends Address {
  key: string;
  send(datagram: Buffer): void;
}

const REQUEST = { allocate: 0x003, refresh: 0x004, permit: 0x008, bind: 0x009 };
const SUCCESS = 0x100;
const FAILURE = 0x110;
const FROM_CLIENT = 0x016;
const TO_CLIENT = 0x017;
const FIELD = {
  channel: 0x000c,
  lifetime: 0x000d,
  peer: 0x0012,
  data: 0x0013,
  realm: 0x0014,
  relayed: 0x0016,
  nonce: 0x0015,
};
const REALM = "voice";
const LIFETIME_SECONDS = 600;
const MOST_CLIENTS = 500;
const ADDRESS_LENGTH = 8;

interface Client {
  path: Path;
  /** The node, as the client addresses it. */
  node: Buffer | null;
  /** The number that stands for the node in front of each datagram, once the client has chosen one. */
  channel: Buffer | null;
  endsAt: number;
}

/**
 * Browsers on weak lines reach a node only through a relay. This one leads to its own node and nowhere
 * else: no port is opened, the wrapping just comes off. So nobody can use it for anything else.
 */
export class Relay {
  readonly username = randomBytes(6).toString("hex");
  readonly credential = randomBytes(12).toString("hex");
  readonly #key = createHash("md5").update(`${this.username}:${REALM}:${this.credential}`).digest();
  readonly #nonce = randomBytes(8);
  readonly #clients = new Map<string, Client>();

  constructor(private readonly deliver: (datagram: Buffer, path: Path) => void) {}

  handle(message: StunMessage, from: Path): void {
    const client = this.#clients.get(from.key);
    if (message.type === FROM_CLIENT) {
      const data = message.attributes.get(FIELD.data);
      if (data && client) this.deliver(data, client.path);
      return;
    }
    if (!Object.values(REQUEST).includes(message.type)) return;
    const { type, transactionId } = message;
    const fields = message.isSignedWith(this.#key) ? this.#grant(message, from, client) : 401;
    if (typeof fields !== "number") {
      return from.send(writeStun(type | SUCCESS, transactionId, fields, this.#key));
    }
    const refusal: [number, Buffer][] = [
      [ATTRIBUTE.errorCode, Buffer.from([0, 0, Math.floor(fields / 100), fields % 100])],
      [FIELD.realm, Buffer.from(REALM)],
      [FIELD.nonce, this.#nonce],
    ];
    return from.send(writeStun(type | FAILURE, transactionId, refusal));
  }

  /** A datagram in the short form, behind the number of its channel. */
  unwrap(datagram: Buffer, from: Path): void {
    const client = this.#clients.get(from.key);
    if (datagram.length < 4 || !client?.channel?.equals(datagram.subarray(0, 2))) return;
    const end = 4 + datagram.readUInt16BE(2);
    if (end <= datagram.length) this.deliver(datagram.subarray(4, end), client.path);
  }

  /** The fields of the answer, or the number of a refusal. */
  #grant(message: StunMessage, from: Path, known?: Client): [number, Buffer][] | number {
    const now = performance.now();
    const lifetime: [number, Buffer] = [FIELD.lifetime, Buffer.alloc(4)];
    const isEnd = message.attributes.get(FIELD.lifetime)?.every((byte) => byte === 0);
    if (message.type === REQUEST.refresh && isEnd) {
      this.#clients.delete(from.key);
      return [lifetime];
    }
    lifetime[1].writeUInt32BE(LIFETIME_SECONDS);
    if (message.type === REQUEST.allocate) {
      for (const [key, { endsAt }] of this.#clients) if (endsAt < now) this.#clients.delete(key);
      if (this.#clients.size >= MOST_CLIENTS) return 486;
      const mapped = writeAddress(from);
      this.#clients.set(from.key, this.#admit(from));
      return [[FIELD.relayed, mapped], [ATTRIBUTE.mappedAddress, mapped], lifetime];
    }
    if (!known) return 437;
    known.endsAt = now + LIFETIME_SECONDS * 1000;
    if (message.type === REQUEST.refresh) return [lifetime];
    const peer = message.attributes.get(FIELD.peer);
    const channel = message.attributes.get(FIELD.channel);
    const isBinding = message.type === REQUEST.bind;
    if (peer?.length !== ADDRESS_LENGTH || (isBinding && channel?.length !== 4)) return 400;
    // Datagrams are read in place, and their memory is used again.
    known.node = Buffer.from(peer);
    if (isBinding) known.channel = Buffer.from(channel!.subarray(0, 2));
    return [];
  }

  #admit(from: Path): Client {
    const client: Client = {
      node: null,
      channel: null,
      endsAt: performance.now() + LIFETIME_SECONDS * 1000,
      path: {
        ...from,
        key: `relay ${from.key}`,
        send: (datagram) => from.send(wrap(datagram, client)),
      },
    };
    return client;
  }
}

function wrap(datagram: Buffer, { node, channel }: Client): Buffer {
  if (!channel) {
    const fields: [number, Buffer][] = [[FIELD.data, datagram]];
    if (node) fields.unshift([FIELD.peer, node]);
    return writeStun(TO_CLIENT, randomBytes(12), fields);
  }
  const header = Buffer.alloc(4);
  channel.copy(header);
  header.writeUInt16BE(datagram.length, 2);
  return Buffer.concat([header, datagram]);
}
