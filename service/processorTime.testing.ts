/**
 * What the tests of this process have taken so far, in milliseconds. Unlike a clock it doesn't go on while a busy
 * machine does something else.
 */
export function processorTime(): number {
  const { user, system } = process.cpuUsage();
  return (user + system) / 1000;
}
