/*
 * Checks the thread in a simulated page: the button that counts messages arriving below the
 * reader, and which presses of Enter send the answer. Both tests render through `thread`, whose
 * last argument overrides single props, and then rerender it to play new messages, another ticket
 * or a changed draft.
 */
import { cleanup, fireEvent, render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { afterEach, expect, it, vi } from "vitest";
import { AuthContext } from "../core/session/AuthProvider";
import { aSession } from "../core/session/aSession.testing";
import { TicketThread } from "./TicketThread";

afterEach(cleanup);

/**
 * The thread compares this id with the session's user to tell whether the newest message is the
 * viewer's own.
 */
const user = { id: 7, username: "Марк" };
const messages = (count: number) =>
  Array.from({ length: count }, (_, index) => ({ id: index + 1, user, content: "Ау" }) as never);

const { session } = aSession();

function thread(ticketId: number, count: number, more = {}) {
  return (
    <AuthContext value={session}>
      <TicketThread
        ticketId={ticketId}
        messages={messages(count)}
        authorName={() => "Марк"}
        // A colleague's, too.
        isOwn={() => true}
        reply=""
        onReply={() => {}}
        onSend={() => {}}
        placeholder="Ответ"
        canReply
        {...more}
      />
    </AuthContext>
  );
}

it("counts what comes while the reader is further up, in this ticket alone", () => {
  const { rerender } = render(thread(1, 5));
  const list = screen.getByRole("list");
  // The simulated page has no layout, so the sizes are set by hand before the scroll event makes
  // the thread read them. The end lies at 1000 - 400 = 600.
  const scrollTo = (scrollTop: number) => {
    const sizes = { scrollHeight: 1000, clientHeight: 400, scrollTop };
    for (const [name, value] of Object.entries(sizes)) {
      Object.defineProperty(list, name, { configurable: true, value });
    }
    fireEvent.scroll(list);
  };
  const toEnd = () => screen.queryByRole("button", { name: "К последним сообщениям" });

  // 15 pixels short of the end still counts as being there; 300 short does not.
  scrollTo(585);
  expect(toEnd()).toBeNull();
  scrollTo(300);
  rerender(thread(1, 7));
  expect(toEnd()?.textContent).toBe("2");
  scrollTo(600);
  expect(toEnd()).toBeNull();

  // Another ticket id is another key, so the list mounts anew and its 9 messages are not counted
  // against the former 7.
  scrollTo(300);
  rerender(thread(2, 9));
  expect(toEnd()).toBeNull();
});

it("sends by Enter what is more than blanks, unless an answer is on its way", async () => {
  const onSend = vi.fn<() => void>();
  const { rerender } = render(thread(1, 1, { reply: " \n", onSend }));
  await userEvent.type(screen.getByRole("textbox"), "{Enter}");
  rerender(thread(1, 1, { reply: "Да", busy: true, onSend }));
  await userEvent.type(screen.getByRole("textbox"), "{Enter}");
  expect(onSend).not.toHaveBeenCalled();

  rerender(thread(1, 1, { reply: "Да", onSend }));
  // Both only confirm a word that is being composed: the second one in Safari.
  for (const composing of [{ isComposing: true }, { keyCode: 229 }]) {
    fireEvent.keyDown(screen.getByRole("textbox"), { key: "Enter", ...composing });
  }
  expect(onSend).not.toHaveBeenCalled();
  // Enter with Shift is left to the field for a new line, so only the second press sends.
  await userEvent.type(screen.getByRole("textbox"), "{Shift>}{Enter}{/Shift}{Enter}");
  expect(onSend).toHaveBeenCalledOnce();
});
