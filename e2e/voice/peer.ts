/*
 * Joins a voice room by speaking the signalling protocol directly over socket.io, with
 * mediasoup-client carrying the media. A join asks for the room, loads a device with the router's
 * capabilities, opens a receiving and a sending transport, consumes what others publish and then
 * publishes its own tracks. The same path serves redirects and migrations, so each join replaces
 * the device and transports while the captured media stays. Every request goes through one helper
 * that adds the channel and turns error replies into exceptions.
 */
import { Device } from "mediasoup-client";
import type {
  ConsumerOptions,
  Producer,
  Transport,
  TransportOptions,
} from "mediasoup-client/types";
import { io, type Socket } from "socket.io-client";

interface Published {
  producerId: string;
}
interface Joined {
  redirect?: { wsUrl: string };
  routerRtpCapabilities: Parameters<Device["load"]>[0]["routerRtpCapabilities"];
  producers: Published[];
}
interface Received {
  /** Energy, which grows while there is something to hear. */
  sound: number;
  /** Pictures, counted as they are decoded. */
  pictures: number;
}

/** Somebody's browser in a voice room, with microphone and camera, and no screens around it. */
export class Peer {
  /** When the way to the node stood, and when the first picture of somebody else appeared. */
  stoodAt: number | null = null;
  sawAt: number | null = null;
  /**
   * Raised only after the new join has finished, so a change here means that the move is complete.
   */
  migrations = 0;
  #socket: Socket | null = null;
  #device = new Device();
  /**
   * The order matters: the receiving transport comes first and the sending one second, and other
   * methods pick them by index.
   */
  #transports: Transport[] = [];
  #media: MediaStream | null = null;
  #microphone: Producer | null = null;
  /** Told of while a join is under way, when there is no line yet to receive them on. */
  #early: Published[] | null = null;

  constructor(
    private readonly channelId: number,
    private readonly options: Partial<TransportOptions> = {},
    private readonly hasCamera = true,
  ) {}

  /**
   * With a url it opens a new socket there; without one it keeps the present socket, or connects
   * to the page's origin the first time. A redirect runs the whole join again at the named server.
   */
  async join(url?: string): Promise<void> {
    // Closing a transport also closes the producers and consumers on it, so nothing of the former
    // join goes on beside the new one.
    for (const transport of this.#transports) transport.close();
    if (url || !this.#socket) await this.#connect(url ?? location.origin);
    this.stoodAt = this.sawAt = null;
    // Set before the request is sent, so that a producer announced while the join is under way is
    // queued and not consumed on a transport that does not exist yet.
    this.#early = [];
    const joined = await this.#ask<Joined>("join", { preferredNodeIds: [] });
    if (joined.redirect) return this.join(joined.redirect.wsUrl);
    // A mediasoup device can be loaded only once, so every join needs a fresh one.
    this.#device = new Device();
    await this.#device.load({ routerRtpCapabilities: joined.routerRtpCapabilities });
    this.#transports = [await this.#openTransport("recv"), await this.#openTransport("send")];
    // No await stands between this loop and the reset below, so no announcement can fall between
    // the queue and direct consuming.
    for (const one of [...joined.producers, ...this.#early]) void this.#consume(one);
    this.#early = null;
    return this.#publish();
  }

  /**
   * Only the server is told; the local producer is not paused. It needs a finished join, which
   * sets the microphone's producer.
   */
  async setMuted(isMuted: boolean): Promise<void> {
    const producerId = this.#microphone!.id;
    await this.#ask(isMuted ? "pauseProducer" : "resumeProducer", { producerId });
  }

  /**
   * Renews the network path of both transports in place, one after the other, so their producers
   * and consumers remain.
   */
  async restartIce(): Promise<void> {
    for (const transport of this.#transports) {
      const transportId = transport.id;
      await transport.restartIce(await this.#ask("restartIce", { transportId }));
    }
  }

  /**
   * The counters are cumulative, so a test compares two readings. Audio entries lack
   * `framesDecoded` and video entries lack `totalAudioEnergy`; the zeros keep the sums from
   * becoming NaN.
   */
  async received(): Promise<Received> {
    const sum: Received = { sound: 0, pictures: 0 };
    for (const entry of await this.#stats("inbound-rtp")) {
      sum.sound += Number(entry.totalAudioEnergy ?? 0);
      sum.pictures += Number(entry.framesDecoded ?? 0);
    }
    return sum;
  }

  /** How datagrams leave: "relay" for those that go through one. */
  async wayOut(): Promise<unknown> {
    // The nominated pair names its local candidate by id, and that candidate holds the type.
    // Without such a pair the result is undefined.
    const used = (await this.#stats("candidate-pair")).find((pair) => pair.nominated);
    const own = await this.#stats("local-candidate");
    return own.find(({ id }) => id === used?.localCandidateId)?.candidateType;
  }

  async #stats(type: string): Promise<Record<string, unknown>[]> {
    const report = await this.#transports[0]!.getStats();
    return [...report.values()].filter((entry) => entry.type === type);
  }

  async #connect(url: string): Promise<void> {
    this.#socket?.close();
    const socket = io(url, { transports: ["websocket"], withCredentials: true, forceNew: true });
    this.#socket = socket;
    socket.on("voice.newProducer", (one: Published) => {
      if (this.#early) this.#early.push(one);
      else void this.#consume(one);
    });
    // This join closes the very socket that brought the event and listens on a new one.
    socket.on("voice.migrate", async ({ wsUrl }: { wsUrl: string }) => {
      await this.join(wsUrl);
      this.migrations++;
    });
    await new Promise<void>((resolve) => void socket.once("connect", resolve));
  }

  async #openTransport(direction: "send" | "recv"): Promise<Transport> {
    const given = await this.#ask<TransportOptions>("createTransport", { direction });
    // The constructor's options come last and win over the server's, so a test can force, say, an
    // `iceTransportPolicy`.
    const options = { ...given, ...this.options };
    const transport =
      direction === "send"
        ? this.#device.createSendTransport(options)
        : this.#device.createRecvTransport(options);
    const transportId = transport.id;
    transport.on("connectionstatechange", (state) => {
      // Keeps the first time only: a connection that drops and returns within one join does not
      // move it.
      if (direction === "recv" && state === "connected") this.stoodAt ??= performance.now();
    });
    transport.on("connect", async ({ dtlsParameters }, done) => {
      await this.#ask("connectTransport", { transportId, dtlsParameters });
      done();
    });
    // The reply carries the server's id for the producer, which becomes `producer.id` and is what
    // `setMuted` later sends.
    transport.on("produce", async (track, done) => {
      done(await this.#ask("produce", { transportId, ...track }));
    });
    return transport;
  }

  async #publish(): Promise<void> {
    const video = this.hasCamera && { width: 320, height: 240 };
    // Captured at the first join and reused by later ones, which is why publishing must not stop
    // the tracks.
    this.#media ??= await navigator.mediaDevices.getUserMedia({ audio: true, video });
    const publish = (track: MediaStreamTrack): Promise<Producer> =>
      // The next join needs it again.
      this.#transports[1]!.produce({ track, stopTracks: false });
    this.#microphone = await publish(this.#media.getAudioTracks()[0]!);
    for (const picture of this.#media.getVideoTracks()) await publish(picture);
  }

  async #consume({ producerId }: Published): Promise<void> {
    const [transport] = this.#transports;
    const { rtpCapabilities } = this.#device;
    const wanted = { transportId: transport!.id, producerId, rtpCapabilities };
    const consumer = await transport!.consume(await this.#ask<ConsumerOptions>("consume", wanted));
    // Browsers decode only what is being played.
    const player = document.createElement("video");
    player.srcObject = new MediaStream([consumer.track]);
    document.body.append(player);
    void player.play();
    player.requestVideoFrameCallback(() => (this.sawAt ??= performance.now()));
    // Asked for last, when the player and its frame callback are already in place to meet the
    // first picture.
    await this.#ask("resumeConsumer", { consumerId: consumer.id });
  }

  /**
   * Rejects when no acknowledgement comes within 5000 ms or when the reply holds an error, which
   * is prefixed with the event's name.
   */
  async #ask<Reply>(event: string, payload: object): Promise<Reply> {
    const sent = { channelId: this.channelId, ...payload };
    const socket = this.#socket!.timeout(5000);
    const reply = (await socket.emitWithAck(`voice.${event}`, sent)) as Reply & { error?: string };
    if (reply.error) throw new Error(`${event}: ${reply.error}`);
    return reply;
  }
}

declare global {
  interface Window {
    Peer: typeof Peer;
    peer: Peer;
  }
}
window.Peer = Peer;
