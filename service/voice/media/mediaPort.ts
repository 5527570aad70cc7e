import { createSocket, type Socket } from "node:dgram";
import os from "node:os";
import { isLoopback } from "../../settings";
import { Relay, type Path } from "./relay";
import { ATTRIBUTE, readStun, writeAddress, writeStun, type StunMessage } from "./stun";

const BINDING_REQUEST = 0x001;
const BINDING_SUCCESS = 0x101;
/** Browsers send nothing longer, since networks would cut it up. */
const LONGEST_DATAGRAM = 1500;

/** Whoever media on this port may be for. */
export interface Line {
  /** The password behind a name that the line goes by; null for other names. */
  passwordOf(name: string): string | null;
  /** The client can be reached this way; `isChosen` when it wants to be reached this way from now on. */
  reached(path: Path, isChosen: boolean): void;
  receive(datagram: Buffer): void;
}

/** The one port of a node through which all its media passes. */
export class MediaPort {
  readonly relay: Relay;
  readonly #lines = new Set<Line>();
  /** Which line each client's address belongs to. */
  readonly #paths = new Map<string, Line>();

  /** With `onlyHere`, clients on this machine alone are heard. */
  static async open({ onlyHere }: { onlyHere: boolean }): Promise<MediaPort> {
    const socket = createSocket("udp4");
    await new Promise<void>((resolve, reject) => {
      socket.once("error", reject);
      socket.bind(0, resolve);
    });
    return new MediaPort(socket, onlyHere ? new Set() : null);
  }

  private constructor(
    private readonly socket: Socket,
    /** The addresses that are heard; null for all. */
    private heard: ReadonlySet<string> | null,
  ) {
    this.relay = new Relay((datagram, path) => this.#deliver(datagram, path));
    // Loss belongs to the medium: a datagram that can't be sent is one that got lost.
    socket.on("error", () => {});
    socket.on("message", (datagram, { address, port }) => {
      if (datagram.length > LONGEST_DATAGRAM || this.heard?.has(address) === false) return;
      const send = (bytes: Buffer): void => this.socket.send(bytes, port, address, () => {});
      try {
        this.#receive(datagram, { key: `${address}:${port}`, address, port, send });
      } catch (error) {
        // Whatever one client sends, the others talk on.
        console.error("A datagram could not be handled:", error);
      }
    });
  }

  get number(): number {
    return this.socket.address().port;
  }

  /**
   * Where a client finds this port that has found the machine at the given address. Firefox sends nothing to
   * 127.0.0.1, so it gets an address that the machine has in a network, as long as it is in one.
   */
  addressFor(address: string): string {
    // They change with the network.
    const own = ownAddresses();
    if (this.heard) this.heard = new Set(own);
    return isLoopback(address) ? (own[0] ?? address) : address;
  }

  join(line: Line): void {
    this.#lines.add(line);
  }

  leave(line: Line): void {
    this.#lines.delete(line);
    for (const [key, owner] of this.#paths) if (owner === line) this.#paths.delete(key);
  }

  close(): void {
    this.socket.close();
  }

  /** Straight from a client: what is for the relay, and everything else. */
  #receive(datagram: Buffer, path: Path): void {
    const first = datagram[0] ?? 0;
    if (first >= 64 && first < 80) return this.relay.unwrap(datagram, path);
    const message = first <= 3 ? readStun(datagram) : null;
    if (message && message.type !== BINDING_REQUEST) return this.relay.handle(message, path);
    return this.#deliver(datagram, path);
  }

  #deliver(datagram: Buffer, path: Path): void {
    if ((datagram[0] ?? 0) > 3) return this.#paths.get(path.key)?.receive(datagram);
    const message = readStun(datagram);
    return message?.type === BINDING_REQUEST ? this.#check(message, path) : undefined;
  }

  /** A client tries out a way to its line; without the line's password it gets no answer. */
  #check(request: StunMessage, path: Path): void {
    const name = request.attributes.get(ATTRIBUTE.username)?.toString().split(":")[0] ?? "";
    for (const line of this.#lines) {
      const password = line.passwordOf(name);
      if (password === null || !request.isSignedWith(password)) continue;
      this.#paths.set(path.key, line);
      const mapped = writeAddress(path);
      const fields: [number, Buffer][] = [[ATTRIBUTE.mappedAddress, mapped]];
      path.send(writeStun(BINDING_SUCCESS, request.transactionId, fields, password));
      line.reached(path, request.attributes.has(ATTRIBUTE.useCandidate));
      return;
    }
  }
}

/** Of this machine; those that others know it by come first. */
function ownAddresses(): string[] {
  const all = Object.values(os.networkInterfaces()).flatMap((addresses) => addresses ?? []);
  return all
    .filter(({ family }) => family === "IPv4")
    .toSorted((one, other) => Number(one.internal) - Number(other.internal))
    .map(({ address }) => address);
}
