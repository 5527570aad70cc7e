import { readSettings } from "./settings";
import { startService } from "./start";

const running = await startService(readSettings(process.env));
console.log(`Velmora is ready: ${running.origin}`);
for (const { email, password, isStaff, isBlocked, secret } of running.accounts) {
  const notes = [
    isStaff && "(staff)",
    isBlocked && "(blocked)",
    secret && `(authenticator key ${secret})`,
  ];
  console.log(`  ${[email, password, ...notes.filter(Boolean)].join("  ")}`);
}

for (const signal of ["SIGINT", "SIGTERM"] as const) {
  process.once(signal, () => void running.close().then(() => process.exit(0)));
}
