/*
 * Drives a running service from outside, over HTTP and gateway connections, to check where voice
 * rooms live. A join is answered either with the people in the room or with a redirect to the node
 * that has to be asked instead, so the tests follow redirects by opening a connection to that
 * address and joining again. Nodes are moved, stopped and started through the form at `/voice`,
 * and each step builds on the state that the previous one left.
 */
import { once } from "node:events";
import { get, type IncomingMessage } from "node:http";
import { expect, test } from "vitest";
import type { Channel } from "../../src/core/records";
import { aGuild, type Client } from "../aService.testing";
import { sharedTestService } from "../aServiceForEachTest.testing";
import { aGuest } from "./aGuest.testing";
import { voiceOf } from "./voice";

interface ListedNode {
  nodeId: string;
  wsUrl: string;
}
interface Migration {
  wsUrl: string;
  seq: number;
}

const running = sharedTestService();

async function aRoom(owner: Client, ...others: Client[]) {
  const guild = await aGuild(owner, ...others);
  const channels = await owner.get<Channel[]>(`/channels/${guild.id}`);
  return { channelId: channels.find((channel) => channel.type === "voice")!.id };
}

/**
 * Redirects aren't followed, so that a test sees the 303 of an accepted action itself. The origin
 * can be changed to play a page from elsewhere.
 */
const control = (fields: Record<string, string>, origin = running.origin) =>
  fetch(`${running.origin}/voice`, {
    method: "POST",
    redirect: "manual",
    headers: { origin },
    body: new URLSearchParams(fields),
  });

test("a room lives on one node, wherever its people ask first, and can be moved to another", async () => {
  const [anna, boris] = await running.people("Анна", "Борис");
  const room = await aRoom(anna, boris);
  const atGateway = await anna.connect();
  const { nodes } = await anna.get<{ nodes: ListedNode[] }>("/voice/nodes");
  expect(nodes).toMatchObject([{ wsUrl: running.origin }, { region: "novosibirsk" }]);
  for (const { wsUrl } of nodes) {
    const ping = await fetch(`${wsUrl}/api/voice/ping`, {
      headers: { origin: "http://else.where" },
    });
    expect(ping.status).toBe(204);
    expect(ping.headers.get("access-control-allow-origin")).toBe("*");
  }
  const [near, far] = nodes as [ListedNode, ListedNode];

  const sent = await aGuest(anna, room, {
    connection: atGateway,
    preferredNodeIds: ["unknown", far.nodeId],
  });
  // The unknown id is skipped and the far node is the first wish that is up. The gateway belongs
  // to the near one, so the join is passed on.
  expect(sent.joined).toEqual({ redirect: { wsUrl: far.wsUrl } });
  const atNode = await anna.connect(running.origin, far.wsUrl);
  // A redirect doesn't create the room, so this wish is still free to pick the near node.
  const first = await aGuest(anna, room, { connection: atNode, preferredNodeIds: [near.nodeId] });
  // Nobody is in the room yet, so the wish counts.
  expect(first.joined.redirect).toEqual({ wsUrl: near.wsUrl });
  await aGuest(anna, room, { connection: atNode, preferredNodeIds: [far.nodeId] });
  // From now on it doesn't.
  const other = await aGuest(boris, room, { preferredNodeIds: [near.nodeId] });
  // The room now exists on a running node, and that outweighs the wish of whoever comes later.
  expect(other.joined).toEqual({ redirect: { wsUrl: far.wsUrl } });

  const move = { action: "migrate", kind: "voice", room: String(room.channelId) };
  expect((await control({ ...move, node: near.nodeId }, "http://else.where")).status).toBe(403);
  expect((await control({ ...move, node: near.nodeId })).status).toBe(303);
  const { wsUrl, seq } = await atNode.next<Migration>("voice.migrate");
  expect([wsUrl, seq]).toEqual([near.wsUrl, 1]);
  const moved = await aGuest(anna, room, { connection: atGateway });
  expect(moved.joined.userIds).toEqual([anna.id]);
  await atGateway.settled();
  // Joining again on the new node must replace the old session quietly; a kick would tell the
  // client that it had been thrown out.
  expect(atNode.received.map(({ event }) => event)).not.toContain("voice.kicked");
});

test("from another machine its staff alone look after the rooms", async () => {
  const [member, operator] = [
    await running.person("Вера"),
    await running.person("Глеб", { staff: true }),
  ];
  // The host header names something other than the loopback address, which makes the request look
  // as if it came from another machine.
  const statusFor = async ({ cookies }: Client): Promise<number | undefined> => {
    const cookie = [...cookies].map((pair) => pair.join("=")).join("; ");
    const headers = { host: "velmora.test", origin: running.origin, cookie };
    const [answer] = (await once(get(`${running.origin}/voice`, { headers }), "response")) as [
      IncomingMessage,
    ];
    // The body isn't read, but it has to be drained to let the connection go.
    answer.resume();
    return answer.statusCode;
  };
  expect([await statusFor(member), await statusFor(operator)]).toEqual([403, 200]);
});

test("when a node fails, its people meet again on the other; who signs out is gone from both", async () => {
  const [anna, boris] = await running.people("Анна", "Борис");
  const room = await aRoom(anna, boris);
  await aGuest(anna, room);
  const { nodes } = voiceOf(running.service);
  const [near, far] = nodes.all.map(({ id }) => id) as [string, string];

  await control({ action: "stop", node: near });
  const { joined } = await aGuest(boris, room);
  const atNode = await boris.connect(running.origin, joined.redirect!.wsUrl);
  const guest = await aGuest(boris, room, { connection: atNode });
  // The room object outlives its node and keeps its sessions, so the first guest is still listed
  // although her node went down without a word.
  expect(guest.joined.userIds).toEqual([anna.id, boris.id]);
  await boris.post("/auth/logout");
  // Signing out at the gateway has to end the connection to the other node too; otherwise this
  // wait never finishes.
  await atNode.ended;

  await control({ action: "stop", node: far });
  // With both nodes stopped there is none to choose, and the join is refused. Nodes that have been
  // opened once don't come back by themselves, hence the explicit start below.
  expect((await aGuest(anna, room)).joined.error).toBe("Голосовые серверы недоступны.");
  await control({ action: "start", node: near });
  expect((await aGuest(anna, room)).joined.userIds).toContain(anna.id);
  expect(await (await fetch(`${running.origin}/voice`)).text()).toContain("Анна");
});

test("a node lets in the pages of the service alone", async () => {
  const anna = await running.person("Анна");
  await anna.connect();
  const { nodes } = voiceOf(running.service);
  // Nobody has asked for voice in this test, so the nodes are started by hand. The second one has
  // a port of its own only while it runs; before that, `addressFor` would give the address of the
  // gateway.
  await Promise.all(nodes.all.map((node) => nodes.start(node)));
  // An unknown session object makes the address fall back to the host of the service's own origin.
  const address = nodes.addressFor(nodes.all[1]!, {});
  await expect(anna.connect("http://else.where", address)).rejects.toThrow("Unauthorized");
});
