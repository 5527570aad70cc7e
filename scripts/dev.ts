/** The local service and the client with hot reload, on two ports that the browser sees as one. */
import { createServer } from "vite";
import { readSettings } from "../service/settings";
import { startService } from "../service/start";

const service = await startService(readSettings(process.env));
process.env.SERVICE_ORIGIN = service.origin;
const client = await createServer();
await client.listen();
client.printUrls();
