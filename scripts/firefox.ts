#!/usr/bin/env -S node --import tsx
/**
 * The installed Firefox, for Playwright. Between the two stands what they don't agree on yet: Playwright asks for things
 * that older versions don't know, and it fills fields in a way that React doesn't notice.
 */
import { spawn } from "node:child_process";
import type { AddressInfo } from "node:net";
import { createInterface } from "node:readline";
import { WebSocket, WebSocketServer } from "ws";
import { findProgram } from "./browser";

const ANNOUNCEMENT = "WebDriver BiDi listening on ";

const program = process.env.FIREFOX ?? findProgram(["firefox", "firefox-esr"]);
if (!program) throw new Error("Install Firefox, or name an installed one in the setting FIREFOX.");
const firefox = spawn(program, process.argv.slice(2), { stdio: ["ignore", "inherit", "pipe"] });
firefox.on("exit", (code) => process.exit(code ?? 1));
process.on("SIGTERM", () => firefox.kill());

createInterface({ input: firefox.stderr }).on("line", (line) => {
  if (line.startsWith(ANNOUNCEMENT)) relay(`${line.slice(ANNOUNCEMENT.length)}/session`);
  else console.error(line);
});

function relay(address: string): void {
  const server = new WebSocketServer({ host: "127.0.0.1", port: 0 });
  server.on("listening", () => {
    console.error(`${ANNOUNCEMENT}ws://127.0.0.1:${(server.address() as AddressInfo).port}`);
  });
  server.on("connection", (playwright) => {
    const browser = new WebSocket(address);
    playwright.pause();
    browser.on("open", () => playwright.resume());
    playwright.on("message", (data: Buffer) => browser.send(withNoticedFilling(data.toString())));
    browser.on("message", (data: Buffer) => playwright.send(withoutRefusal(data.toString())));
    playwright.on("close", () => browser.close());
    browser.on("close", () => playwright.close());
  });
}

function withoutRefusal(answer: string): string {
  if (!answer.includes('"unknown command"')) return answer;
  const { id, error } = JSON.parse(answer) as { id: number; error?: string };
  return error === "unknown command" ? JSON.stringify({ type: "success", id, result: {} }) : answer;
}

/** React watches the setter that each field has of its own, and takes a change made through it for its own one. */
function withNoticedFilling(command: string): string {
  const setter = "Object.getOwnPropertyDescriptor(inputElement.__proto__, 'value').set";
  return command
    .replace("inputElement.value += text", `${setter}.call(inputElement, text)`)
    .replace("inputElement.value = value", `${setter}.call(inputElement, value)`);
}
