import { verify, X509Certificate } from "node:crypto";
import { createSelfSignedCertificate, DtlsServer } from "werift";
import type { MasterKey } from "./srtp";

/** By what a node and its clients know each other: they exchange it over the signalling. */
export interface Fingerprint {
  algorithm: string;
  value: string;
}

export interface Identity {
  certificate: string;
  key: string;
  fingerprint: Fingerprint;
}

export interface MediaKeys {
  incoming: MasterKey;
  outgoing: MasterKey;
}

/** In the numbers of the protocol: ECDSA with SHA-256 on the curve P-256, and AES-128-GCM for the media. */
const SIGNATURE = { signature: 3, hash: 4 } as const;
const CURVE = 23;
const MEDIA_PROFILE = 7;
const HANDSHAKE = 22;
const CHANGE_OF_KEYS = 20;
const CERTIFICATE_VERIFY = 15;
const FINISHED = 20;
const LAST_FLIGHT = 6;
/** Browsers need less than 4 kB for their side of it. */
const MOST_BYTES = 20_000;

export async function createIdentity(): Promise<Identity> {
  const { certPem, keyPem } = await createSelfSignedCertificate(SIGNATURE, CURVE);
  const value = new X509Certificate(certPem).fingerprint256;
  return { certificate: certPem, key: keyPem, fingerprint: { algorithm: "sha-256", value } };
}

/**
 * The node's side of the handshake that gives the media their keys. The library behind it neither
 * compares the client's certificate nor checks that the client holds its key, and throws on damaged
 * datagrams; all of that is seen to here.
 */
export class DtlsLink {
  readonly #server: DtlsServer;
  #bytes = 0;
  #isOver = false;
  #isProven = false;
  /** The last two datagrams: a client that has missed them repeats its own. */
  #lastSent: Buffer[] = [];

  constructor(
    identity: Identity,
    expected: Fingerprint[],
    private readonly send: (datagram: Buffer) => void,
    agreed: (keys: MediaKeys) => void,
  ) {
    const address = { address: "", family: "IPv4", port: 0 };
    const answer = async (datagram: Buffer): Promise<void> => {
      if (this.#isOver) return;
      // The last word is for the client who was expected, and for nobody else.
      if (this.#server.dtls.flight >= LAST_FLIGHT && !this.#isProven) {
        this.#isProven = isProven(this.#server, expected);
        if (!this.#isProven) return this.close();
      }
      this.#lastSent = [...this.#lastSent, datagram].slice(-2);
      send(datagram);
    };
    this.#server = new DtlsServer({
      transport: {
        type: "udp",
        address,
        closed: false,
        onData: () => {},
        send: answer,
        close: async () => {},
      },
      cert: identity.certificate,
      key: identity.key,
      signatureHash: SIGNATURE,
      srtpProfiles: [MEDIA_PROFILE],
      certificateRequest: true,
      extendedMasterSecret: true,
    });
    // Room for a message is made as soon as its first piece says how long it will be, and that may be 16 MB.
    const assemble = this.#server.handleFragmentHandshake.bind(this.#server);
    this.#server.handleFragmentHandshake = (pieces) =>
      assemble(pieces.filter(({ length }) => length <= MOST_BYTES));
    this.#server.onConnect.subscribe(() => {
      const isSafe = this.#isProven && this.#server.srtp.srtpProfile === MEDIA_PROFILE;
      if (this.#isOver || !isSafe) return;
      const keys = this.#server.extractSessionKeys(16, 12);
      agreed({
        incoming: { key: keys.remoteKey, salt: keys.remoteSalt },
        outgoing: { key: keys.localKey, salt: keys.localSalt },
      });
    });
  }

  receive(datagram: Buffer): void {
    const type = datagram[0];
    if (this.#isOver || (type !== HANDSHAKE && type !== CHANGE_OF_KEYS)) return;
    if (this.#server.connected) {
      // A second handshake on the same line would be somebody else's.
      for (const sent of this.#lastSent) this.send(sent);
      return;
    }
    this.#bytes += datagram.length;
    if (this.#bytes > MOST_BYTES) return this.close();
    try {
      // The library has put its receiver here.
      this.#server.transport.socket.onData(datagram, ["", 0]);
    } catch {
      // Damaged or made up; the client repeats what matters.
    }
  }

  close(): void {
    this.#isOver = true;
    // Makes the library give up waiting for an answer.
    this.#server.dtls.flight = LAST_FLIGHT;
  }
}

/** Whether the client has shown the certificate that it announced, and signed the talk so far with its key. */
function isProven({ remoteCertificate, dtls }: DtlsServer, expected: Fingerprint[]): boolean {
  const messages = dtls.sortedHandshakeCache;
  const proof = messages.find((message) => message.msg_type === CERTIFICATE_VERIFY)?.fragment;
  if (!remoteCertificate || !proof || proof[0] !== SIGNATURE.hash) return false;
  const signed = messages
    .filter(({ msg_type: type }) => type !== CERTIFICATE_VERIFY && type !== FINISHED)
    .map((message) => message.serialize());
  try {
    const { fingerprint256, publicKey } = new X509Certificate(remoteCertificate);
    const isAnnounced = expected.some(
      ({ algorithm, value }) =>
        algorithm.toLowerCase() === "sha-256" && value.toUpperCase() === fingerprint256,
    );
    return isAnnounced && verify("sha256", Buffer.concat(signed), publicKey, proof.subarray(4));
  } catch {
    // No certificate at all, or a key of a kind that signs nothing.
    return false;
  }
}
