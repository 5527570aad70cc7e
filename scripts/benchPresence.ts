import type { Browser } from "@playwright/test";
import { addUser } from "../service/accounts/users";
import { enlist } from "../service/guilds/members";
import { guilds } from "../service/guilds/rows";
import { startTestService, type TestService } from "../service/aService.testing";
import type { Id, UserStatus } from "../src/core/records";
import { watchPage } from "./watchPage";

const PEOPLE = 2000;
const CHANGES_A_SECOND = 200;
const STATUSES: UserStatus[] = ["online", "idle", "dnd"];

/** Open pages while many people come, go and change their status, as lines to print. */
export async function benchPresence(browser: Browser): Promise<string[]> {
  const running = await startTestService({ world: "demo" });
  const context = await browser.newContext({
    baseURL: running.origin,
    viewport: { width: 1440, height: 900 },
  });
  try {
    const { email, password } = running.accounts.find((one) => one.email.startsWith("boris"))!;
    await context.request.post("/api/auth/login", { data: { email, password } });
    const { id: reader } = (await (await context.request.get("/api/auth/me")).json()) as { id: Id };
    const people = fillGuild(running);
    const page = await context.newPage();
    const watch = await watchPage(page);

    const lines = [`${CHANGES_A_SECOND} changes a second among ${PEOPLE} people:`];
    for (const path of ["/homepage", "/dm", "/guilds/1"]) {
      await page.goto(path);
      await page.waitForLoadState("networkidle");
      running.service.gateway.toUser(reader, "users.online", { userIds: people });
      const quiet = await watch();
      const endChanges = changePresence(running, reader, people);
      const lively = await watch();
      endChanges();
      lines.push(
        `${path}: the page's thread is busy ${lively.busy} % of the time (without them ${quiet.busy} %), ` +
          `${lively.frames} frames a second (${quiet.frames})`,
      );
    }
    return lines;
  } finally {
    await context.close();
    await running.close();
  }
}

/** The demo world's first guild gets all these members. */
function fillGuild({ service }: TestService): Id[] {
  const guild = guilds(service).get(1)!;
  return Array.from({ length: PEOPLE }, (_, place) => {
    const username = `Гость ${place + 1}`;
    const user = addUser(service, { username, email: `${place}@example.com`, passwordHash: "" });
    return enlist(service, guild, user.id, user.createdAt).userId;
  });
}

/** Goes on until the result is called. */
function changePresence({ service }: TestService, reader: Id, people: readonly Id[]): () => void {
  const start = performance.now();
  let told = 0;
  const timer = setInterval(() => {
    const due = ((performance.now() - start) / 1000) * CHANGES_A_SECOND;
    for (; told < due; told += 1) {
      const userId = people[(told * 7) % people.length]!;
      const round = Math.floor(told / 3);
      if (told % 3 > 0) {
        const status = STATUSES[round % STATUSES.length];
        service.gateway.toUser(reader, "user.status", { userId, status });
      } else {
        service.gateway.toUser(reader, round % 2 ? "user.online" : "user.offline", { userId });
      }
    }
  }, 5);
  return () => clearInterval(timer);
}
