import { fireEvent } from "@testing-library/react";
import { guardPresses } from "./pressGuard";

/** What lies under the hand: a test's page has no places. */
let below: Element | null = null;
let clientX = 0;

/**
 * A hand that presses as a person's does, for `beforeAll`. It rests where it is until it aims anew, and presses there
 * whatever has come by then:
 *
 *     aimAt(button);
 *     press(button);
 *     press(whatItHasOpened);
 */
export function useHand(): void {
  document.elementFromPoint = () => below;
  guardPresses();
}

export function aimAt(target: Element): void {
  below = target;
  clientX += 100;
  point("pointermove", target);
}

export function comeUnderHand(target: Element): void {
  below = target;
}

interface How {
  pointerType?: "mouse" | "touch";
  button?: number;
}

export function press(target: Element, how?: How): void {
  comeDown(target, how);
  lift(target);
}

/** Whether the browser goes on with the press: it would give the target the keyboard. */
export function comeDown(target: Element, { pointerType, button = 0 }: How = {}): boolean {
  below = target;
  const isTaken = point("pointerdown", target, { pointerType, button });
  return isTaken && fireEvent.mouseDown(target, { detail: 1, button });
}

export function lift(target: Element): void {
  fireEvent.click(target, { detail: 1 });
}

function point(
  type: string,
  target: Element,
  { pointerType = "mouse", button }: How = {},
): boolean {
  const event = new MouseEvent(type, { bubbles: true, cancelable: true, clientX, button });
  return fireEvent(target, Object.assign(event, { pointerType, isPrimary: true }));
}
