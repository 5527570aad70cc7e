/*
 * Compares the client's joining of a voice room with that of a bare SFU client, then watches its
 * frames while twelve people are in the room. Lev uses the client and Maya the bare one, each in a
 * browser context of its own; the other ten join without a browser. The order matters:
 * compareJoins leaves both in the room, repeatVoice then lets the others send what Maya sends, and
 * watchVoices measures last. noteTransports, put into each page before it loads, supplies the
 * times of joining.
 */
import { chromium, type Browser, type Page } from "@playwright/test";
import { handSession } from "../e2e/service";
import { pageScript } from "../e2e/voice/pageScript";
import type {} from "../e2e/voice/peer";
import { voiceBrowser } from "../e2e/voice/roomPage";
import { guilds } from "../service/guilds/rows";
import {
  aGuild,
  startTestService,
  type Client,
  type TestService,
} from "../service/aService.testing";
import { aGuest } from "../service/voice/aGuest.testing";
import type { Producer } from "../service/voice/media/producer";
import { voiceOf } from "../service/voice/voice";
import type { Channel, Id } from "../src/core/records";
import { watchPage, type PageLoad } from "./watchPage";

/** Joining may take this many times as long as a bare SFU client needs. */
const JOIN_GOAL = 1.3;
const JOINS = 15;
const VOICES = 12;
const FRAMES_GOAL = 60;

declare global {
  interface Window {
    /** For each transport that stands, the time since the last "voice.join". */
    stoodAfter: number[];
  }
}

/** The client in a voice room, as lines to print. */
export async function benchVoice(): Promise<string[]> {
  const running = await startTestService();
  const browser = await chromium.launch(voiceBrowser.launchOptions);
  try {
    const people = await Promise.all(
      Array.from({ length: VOICES }, (_, place) => running.person(`Голос ${place + 1}`)),
    );
    const [lev, maya, ...others] = people as [Client, Client, ...Client[]];
    const guild = await aGuild(lev, maya, ...others);
    // Set in the service's own row, so that all twelve find room.
    guilds(running.service).get(guild.id)!.voiceParticipantLimit = VOICES;
    const channels = await lev.get<Channel[]>(`/channels/${guild.id}`);
    const { id: channelId } = channels.find(({ type }) => type === "voice")!;

    const client = await openPage(browser, running, lev, `/guilds/${guild.id}`);
    await client.getByRole("link", { name: "Голосовой" }).click();
    const bare = await openPage(browser, running, maya, "/terms/");
    await bare.addScriptTag({ content: await pageScript("e2e/voice/peer.ts", "peer") });
    await bare.evaluate(async (id) => {
      window.peer = new window.Peer(id, {}, false);
      await window.peer.join();
    }, channelId);
    // Joins are compared before the others come in, while the room holds just these two.
    const joining = await compareJoins(client, bare);
    await repeatVoice(running, channelId, maya, others);
    return [joining, await watchVoices(client, await openPage(browser, running, lev, "/terms/"))];
  } finally {
    await browser.close();
    await running.close();
  }
}

/** Lets others join without browsers of their own, and say whatever the speaker says. */
async function repeatVoice(
  { service }: TestService,
  channelId: Id,
  speaker: Client,
  others: readonly Client[],
): Promise<void> {
  for (const other of others) await (await aGuest(other, { channelId })).send("audio");
  const room = voiceOf(service).guildRooms.rooms.get(channelId)!;
  const voiceOfUser = ({ id }: Client): Producer =>
    [...room.sessionOf(id)!.tracks.values()][0]!.producer;
  const voice = voiceOfUser(speaker);
  // The producers are looked up once. One that a speaker gets later, by joining again, would not
  // be repeated, so this comes after the last of the joins.
  const echoes = others.map(voiceOfUser);
  // Bound and kept before it is replaced: the new method calls the old one, which still needs its
  // producer as "this". The echoes keep their own receive, so a packet is not sent round in
  // circles.
  const receive = voice.receive.bind(voice);
  voice.receive = (packet, layer, now) => {
    receive(packet, layer, now);
    for (const echo of echoes) echo.receive(packet, layer, now);
  };
}

async function openPage(
  browser: Browser,
  { origin }: TestService,
  person: Client,
  path: string,
): Promise<Page> {
  const context = await browser.newContext({ baseURL: origin, locale: "ru-RU" });
  await handSession(context, person, origin);
  const page = await context.newPage();
  // It has to be added before goto, since an init script takes effect with the next document that
  // loads.
  await page.addInitScript(noteTransports);
  await page.goto(path);
  return page;
}

/** Runs in the page before its own scripts, whichever client they are. */
function noteTransports(): void {
  let joinedAt = 0;
  window.WebSocket = class extends WebSocket {
    override send(data: Parameters<WebSocket["send"]>[0]): void {
      if (typeof data === "string" && data.includes('["voice.join"')) {
        joinedAt = performance.now();
        window.stoodAfter = [];
      }
      super.send(data);
    }
  };
  window.RTCPeerConnection = class extends RTCPeerConnection {
    constructor(configuration?: RTCConfiguration) {
      super(configuration);
      this.addEventListener("connectionstatechange", () => {
        if (this.connectionState === "connected") {
          window.stoodAfter.push(performance.now() - joinedAt);
        }
      });
    }
  };
}

/** Both join again and again, each while the other is in the room. */
async function compareJoins(client: Page, bare: Page): Promise<string> {
  const room = client.locator(".voice-panel");
  const times = { client: [] as number[], bare: [] as number[] };
  // Waits for the join begun by the press on the channel's link, so that the client is in the room
  // before the first round.
  await timeToStand(client);
  for (let join = 0; join < JOINS; join += 1) {
    await bare.evaluate(() => window.peer.join());
    times.bare.push(await timeToStand(bare));
    await room.getByTitle("Выйти").click();
    // Without this the two times of the last join would still be there, and timeToStand could
    // return them at once, before the new "voice.join" empties the list. "void" keeps the array
    // from being sent back.
    await client.evaluate(() => void (window.stoodAfter = []));
    await room.getByRole("button", { name: "Подключиться" }).click();
    times.client.push(await timeToStand(client));
  }
  // The fastest of each, because other work on the machine disturbs most of them.
  const [needed, atLeast] = [Math.min(...times.client), Math.min(...times.bare)];
  // With 130 ms against 100 ms the ratio is 1.3, which still holds the goal; 131 ms would miss it.
  const ratio = needed / atLeast;
  return (
    `joining: both transports stand after ${needed.toFixed(0)} ms, ${ratio.toFixed(2)} times the ` +
    `${atLeast.toFixed(0)} ms of a bare client (goal ${JOIN_GOAL}: ${verdict(ratio <= JOIN_GOAL)})`
  );
}

/** From "voice.join" on, in milliseconds. */
async function timeToStand(page: Page): Promise<number> {
  // A join counts as done when two transports are connected. Times are added in the order in which
  // they connect, so the second is the later one: [85, 110] gives 110. Before the first join there
  // is no list at all, hence the question mark.
  await page.waitForFunction(() => window.stoodAfter?.length === 2);
  return page.evaluate(() => window.stoodAfter[1]!);
}

/** An empty page beside it shows how many frames the machine has left for anybody. */
async function watchVoices(client: Page, empty: Page): Promise<string> {
  // One audio element for each voice but the client's own, which makes 11. Watching earlier would
  // measure a room that is still filling.
  await client.waitForFunction(
    (count) => document.querySelectorAll(".voice-panel audio").length === count,
    VOICES - 1,
  );
  const [watchClient, watchEmpty] = [await watchPage(client, 2), await watchPage(empty, 2)];
  const rounds: { client: PageLoad; empty: PageLoad }[] = [];
  for (let round = 0; round < 3; round += 1) {
    // The pages are watched one after the other, so that neither takes frames from the other's
    // figure by being measured, and in turns, so that a slow spell of the machine is less likely
    // to fall on one of them alone.
    rounds.push({ client: await watchClient(), empty: await watchEmpty() });
  }
  const frames = Math.max(...rounds.map((round) => round.client.frames));
  const possible = Math.max(...rounds.map((round) => round.empty.frames));
  // The goal gives way to what the machine can do, with one frame to spare. If the empty page
  // reaches 60 or more, the client needs 59; if it reaches 40, then 39 will do. Frames are the
  // best of three rounds, and the busy share is the lowest.
  return (
    `${VOICES} voices: ${frames} frames a second, an empty page beside it ${possible} ` +
    `(goal ${FRAMES_GOAL}: ${verdict(frames >= Math.min(possible, FRAMES_GOAL) - 1)}), ` +
    `the page's thread is busy ${Math.min(...rounds.map((round) => round.client.busy))} % of the time`
  );
}

function verdict(isHeld: boolean): string {
  return isHeld ? "held" : "missed";
}
