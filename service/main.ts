import { readSettings } from "./settings";
import { startService } from "./start";
import { accountList } from "./world/demoAccounts";

const running = await startService(readSettings(process.env));
console.log(`Velmora is ready: ${running.origin}\n${accountList(running.accounts)}`);

for (const signal of ["SIGINT", "SIGTERM"] as const) {
  process.once(signal, () => void running.close().then(() => process.exit(0)));
}
