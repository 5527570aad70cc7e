/*
 * Drives a media server over UDP sockets on the loopback address, as announced clients, strangers
 * and users of the relay would. The server and one client identity are made once and shared; each
 * test opens its own peers and transports, and its sockets are closed afterwards. An offer tells
 * aLine where to send and with which password, and shakeHands runs a DTLS client over that line. A
 * dropped datagram leaves no trace, so tests follow up with a signed check and then look at what
 * has arrived.
 */
import { createHash } from "node:crypto";
import { createSocket, type Socket } from "node:dgram";
import { once } from "node:events";
import os, { type NetworkInterfaceInfo } from "node:os";
import { afterAll, afterEach, beforeAll, expect, test, vi } from "vitest";
import { DtlsClient } from "werift";
import { createIdentity, type Identity } from "./dtls";
import { MediaServer } from "./mediaServer";
import { noiseOf } from "./noise.testing";
import type { Peer } from "./peer";
import { ATTRIBUTE, readStun, writeStun } from "./stun";

type Offer = ReturnType<Peer["openTransport"]>;

/**
 * The first byte of the datagram that opens the node's last flight, which goes out only to a
 * client that has proven itself.
 */
const CHANGE_OF_KEYS = 20;

let server: MediaServer;
let identity: Identity;
const sockets: Socket[] = [];
beforeAll(async () => {
  // The port starts out hearing no address at all; opening a transport fills in the machine's own,
  // so a check sent before that would wait for ever.
  server = await MediaServer.open({ onlyHere: true });
  identity = await createIdentity();
});
afterEach(() => {
  // Emptying the list while closing matters, since closing a socket a second time throws.
  for (const socket of sockets.splice(0)) socket.close();
});
afterAll(() => server.close());

/** A client's end of the line, with all that has arrived there. */
async function aLine({ iceCandidates: [candidate], iceParameters }: Offer) {
  const socket = createSocket("udp4").bind(0, "127.0.0.1");
  await once(socket, "listening");
  sockets.push(socket);
  const received: Buffer[] = [];
  socket.on("message", (datagram) => received.push(datagram));
  const send = (datagram: Buffer): void => socket.send(datagram, candidate!.port, candidate!.ip);
  /** Asks as a browser does whether the way is open; what was sent before has then been seen to. */
  const check = async (): Promise<void> => {
    const id = noiseOf(12);
    // The node looks only at what stands before the colon.
    const name = Buffer.from(`${iceParameters.usernameFragment}:client`);
    send(writeStun(1, id, [[ATTRIBUTE.username, name]], iceParameters.password));
    // Handshake answers may arrive first, so only the random id of this check ends the wait.
    // Nothing else does: where silence is expected, race it against a timer.
    for (;;) {
      const [datagram] = (await once(socket, "message")) as [Buffer];
      if (readStun(datagram)?.transactionId.equals(id)) return;
    }
  };
  return { socket, received, send, check };
}

/** Gives the client once it has said all that it has to say; the node may leave that unanswered. */
function shakeHands(
  { socket, send }: Awaited<ReturnType<typeof aLine>>,
  { certificate, key, shown }: { certificate: string; key: string; shown?: Buffer },
): Promise<DtlsClient> {
  return new Promise((resolve) => {
    const client = new DtlsClient({
      transport: {
        type: "udp",
        address: { address: "", family: "IPv4", port: 0 },
        closed: false,
        onData: () => {},
        send: async (datagram: Buffer) => {
          send(datagram);
          // Flight 5 is the client's last. Waiting for a finished connection instead would hang
          // with every client that the node refuses.
          if (client.dtls.flight === 5) resolve(client);
        },
        close: async () => {},
      },
      cert: certificate,
      key,
      signatureHash: { signature: 3, hash: 4 },
      srtpProfiles: [7],
      extendedMasterSecret: true,
    });
    socket.on("message", (datagram) => {
      // Answers to checks come in on the same socket; DTLS records are told from them by a first
      // byte from 20 to 63.
      if (datagram[0]! >= 20 && datagram[0]! < 64)
        client.transport.socket.onData(datagram, ["", 0]);
    });
    // Swapped in after the client was built with a proper certificate and before it connects, so
    // that bytes which can't be parsed get as far as the node.
    if (shown) client.cipher.localCert = shown;
    void client.connect();
  });
}

test("clients on this machine find the node in its network, and nobody else is heard", async () => {
  const found = (address: string, internal = false) =>
    [{ family: "IPv4", address, internal }] as NetworkInterfaceInfo[];
  const [lo, lan] = [found("127.0.0.1", true), found("192.168.1.5")];
  const openAt = (interfaces: ReturnType<typeof os.networkInterfaces>) => {
    // The made-up list lasts for one reading, and it also replaces the addresses that the port
    // hears. Later openings see the real interfaces again, which lets the following tests be
    // heard.
    vi.spyOn(os, "networkInterfaces").mockReturnValueOnce(interfaces);
    return server.openPeer().openTransport("127.0.0.1");
  };
  const addressOf = ({ iceCandidates: [candidate], iceServers: [relay] }: Offer) => {
    expect(relay!.urls).toContain(`turn:${candidate!.ip}:`);
    return candidate!.ip;
  };
  // The loopback address is listed first but is internal, so the sorting puts the other one ahead
  // of it.
  expect(addressOf(openAt({ lo, lan }))).toBe("192.168.1.5");
  expect(addressOf(openAt({ lo })), "in no network").toBe("127.0.0.1");

  const line = await aLine(server.openPeer().openTransport("127.0.0.1"));
  await line.check();
  openAt({ lan });
  const answer = line.check().then(() => "heard");
  const silence = new Promise((resolve) => setTimeout(resolve, 200, "not heard"));
  expect(await Promise.race([answer, silence])).toBe("not heard");
});

test("strangers and noise get no answer, and stop nothing", async () => {
  const peer = server.openPeer();
  const offer = peer.openTransport("127.0.0.1");
  peer.connect(offer.id, [identity.fingerprint]);
  const { received, send, check } = await aLine(offer);
  const name = Buffer.from(`${offer.iceParameters.usernameFragment}:client`);
  const guess = writeStun(1, noiseOf(12), [[ATTRIBUTE.username, name]], "guess");
  // A DTLS record header without its last two bytes, the length, which the noise then supplies.
  const handshake = Buffer.from([22, 254, 253, 0, 0, 0, 0, 0, 0, 0, 0]);

  for (let answers = 1; answers <= 8; answers++) {
    send(guess);
    for (let attempt = 0; attempt < 64; attempt++) {
      // The first byte tells the node what to take a datagram for.
      const first = Buffer.from([attempt * 4 + (answers % 4)]);
      send(Buffer.concat([first, noiseOf(attempt * answers)]));
      // All but its type: the relay does ask strangers who they are.
      const damaged = Buffer.from(guess);
      // Starts behind the two bytes of the type, and an xor with 1 to 8 is sure to change the
      // byte.
      damaged[2 + attempt]! ^= answers;
      send(damaged);
    }
    send(Buffer.concat([handshake, noiseOf(answers * 20)]));
    await check();
    // After the first check the node listens to this address, and still says no more than this.
    expect(received).toHaveLength(answers);
  }
});

test("who announces long messages gets no room for them before they come", async () => {
  const peer = server.openPeer();
  const offer = peer.openTransport("127.0.0.1");
  peer.connect(offer.id, [identity.fingerprint]);
  const { send, check } = await aLine(offer);
  // Ties this address to the line; until then the node would throw the handshake record away, and
  // the test would prove nothing.
  await check();
  // The last, empty piece of a message of 16 MB, as often as a datagram holds it.
  const finished = Buffer.from([20, 255, 255, 255, 0, 0, 255, 255, 255, 0, 0, 0]);
  // 1200 bytes, or 1213 with the record's header, which stays below the port's limit of 1500.
  const pieces = Buffer.concat(Array.from({ length: 100 }, () => finished));
  const record = Buffer.from([22, 254, 253, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0]);
  record.writeUInt16BE(pieces.length, 11);
  const { arrayBuffers } = process.memoryUsage();
  send(Buffer.concat([record, pieces]));
  await check();
  // Room for all hundred would take about 1.7 GB, for a single one under 17 MB.
  expect(process.memoryUsage().arrayBuffers - arrayBuffers).toBeLessThan(50_000_000);
});

test("only the client that was announced gets keys", async () => {
  const other = await createIdentity();
  // Shows the announced certificate, so the fingerprint matches and only the signature gives it
  // away.
  const stolen = { ...identity, key: other.key };
  const nonsense = { ...identity, shown: noiseOf(300) };
  const peer = server.openPeer();
  for (const person of [other, stolen, nonsense, identity]) {
    // A refusal closes the link for good, so each client needs a transport of its own. The
    // accepted one comes last, after three refusals on the same peer.
    const offer = peer.openTransport("127.0.0.1");
    peer.connect(offer.id, [identity.fingerprint]);
    const line = await aLine(offer);
    await line.check();
    const client = await shakeHands(line, person);
    await line.check();
    const isAccepted = line.received.some((datagram) => datagram[0] === CHANGE_OF_KEYS);
    expect(isAccepted).toBe(person === identity);
    // The library would go on asking for half a minute.
    client.dtls.flight = 10;
  }
});

test("the relay takes nothing from its users that it couldn't pass on", async () => {
  const offer = server.openPeer().openTransport("127.0.0.1");
  const { received, send, check } = await aLine(offer);
  const { username, credential } = offer.iceServers[0]!;
  // The key of TURN's long-term credentials: MD5 over name, realm and password, with "voice" as
  // the realm.
  const key = createHash("md5").update(`${username}:voice:${credential}`).digest();
  const ask = (type: number, fields: [number, Buffer][]): void =>
    send(writeStun(type, noiseOf(12), fields, key));
  const [BINDING, ALLOCATE, PERMIT, SEND] = [1, 3, 8, 0x16];
  const [PEER, DATA] = [0x12, 0x13];
  const name: [number, Buffer] = [
    ATTRIBUTE.username,
    Buffer.from(`${offer.iceParameters.usernameFragment}:x`),
  ];

  ask(ALLOCATE, []);
  // 8 bytes is the size of a real IPv4 address field. The longest makes a datagram beyond 1500
  // bytes, which the port drops unread.
  for (const length of [0, 3, 8, 1400, 65_448]) {
    const peer = noiseOf(length);
    ask(PERMIT, [[PEER, peer]]);
    // What is answered to these has to be wrapped up with the peer's address.
    for (const type of [BINDING, ALLOCATE]) {
      // Each inner request is signed with the password that its receiver checks, so a wrong
      // signature can't be why it goes unanswered.
      const password = type === BINDING ? offer.iceParameters.password : key;
      ask(SEND, [[DATA, writeStun(type, noiseOf(12), [name], password)]]);
    }
    await check();
  }
  // An answer that carried the 1400 bytes back would exceed this; the answers to the checks stay
  // well below it.
  expect(Math.max(...received.map((datagram) => datagram.length))).toBeLessThan(200);
});
