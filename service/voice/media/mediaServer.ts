/*
 * Owns one media port and one identity, which the peers it opens share, and keeps the set of open
 * peers. A single timer has them report once a second until close() stops it.
 */
import { createIdentity, type Identity } from "./dtls";
import { MediaPort } from "./mediaPort";
import { Peer } from "./peer";

const REPORT_EVERY_MS = 1000;

/** The part of a voice node that carries sound and pictures between its clients. */
export class MediaServer {
  readonly #peers = new Set<Peer>();
  readonly #reports = setInterval(() => {
    const now = performance.now();
    for (const peer of this.#peers) peer.report(now);
  }, REPORT_EVERY_MS);

  static async open(reach: { onlyHere: boolean }): Promise<MediaServer> {
    const identity = await createIdentity();
    return new MediaServer(await MediaPort.open(reach), identity);
  }

  private constructor(
    private readonly port: MediaPort,
    private readonly identity: Identity,
  ) {}

  openPeer(): Peer {
    const peer = new Peer(this.port, this.identity, (closed) => this.#peers.delete(closed));
    this.#peers.add(peer);
    return peer;
  }

  close(): void {
    clearInterval(this.#reports);
    // Each closing peer takes itself out of the set through its callback; a Set allows that during
    // iteration.
    for (const peer of this.#peers) peer.close();
    this.port.close();
  }
}
