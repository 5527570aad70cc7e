import { startProgram } from "./start";
import { voiceOf } from "./voice/voice";
import { accountList } from "./world/demoAccounts";

const running = await startProgram();
console.log(`Velmora is ready: ${running.origin}\n${accountList(running.accounts)}`);

// Otherwise the first who wants to talk would wait for the media server to load.
voiceOf(running.service)
  .nodes.open()
  .catch((error: unknown) => console.error("The voice nodes could not open:", error));
