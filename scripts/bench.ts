/**
 * Prints what the client holds itself to: the weight of its pages, and how long its frames take where
 * there is much to draw or to hear. Times depend on the machine; compare those of one run.
 */
import { chromium } from "@playwright/test";
import { build } from "vite";
import { benchChannel } from "./benchChannel";
import { benchDialog } from "./benchDialog";
import { benchDialogList } from "./benchDialogList";
import { benchLists } from "./benchLists";
import { benchMembers } from "./benchMembers";
import { benchPresence } from "./benchPresence";
import { benchVoice } from "./benchVoice";
import { benchWorklets } from "./benchWorklets";
import { ensureBrowser, HOW_TO_INSTALL } from "./browser";
import { routeWeights } from "./routeWeights";

await build({ logLevel: "warn" });
print("Weight of the pages, compressed", routeWeights("dist"));

const executablePath = ensureBrowser();
if (!executablePath) throw new Error(HOW_TO_INSTALL);
const browser = await chromium.launch({ executablePath });
print("Lists of 10,000 rows", await benchLists(browser));
print("A guild's channel", await benchChannel(browser));
print("A dialog", await benchDialog(browser));
print("A guild's members", await benchMembers(browser));
print("The list of dialogs", await benchDialogList(browser));
print("People who come and go", await benchPresence(browser));
await browser.close();
print("A voice room", await benchVoice());
print("The audio thread", await benchWorklets());

function print(title: string, lines: readonly string[]): void {
  console.log(`\n${title}\n${lines.map((line) => `  ${line}`).join("\n")}`);
}
