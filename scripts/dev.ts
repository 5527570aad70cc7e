/** The local service and the client with hot reload, on two ports that the browser sees as one. */
import { createServer } from "vite";
import { startProgram } from "../service/start";
import { accountList } from "../service/world/demoAccounts";

const service = await startProgram();
process.env.SERVICE_ORIGIN = service.origin;
const client = await createServer();
await client.listen();
// Links in letters lead to the page with hot reload.
service.service.origin = new URL(client.resolvedUrls!.local[0]!).origin;
client.printUrls();
console.log(accountList(service.accounts));
