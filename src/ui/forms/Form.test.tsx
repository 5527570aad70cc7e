/*
 * Checks that a form submits itself alone and once per answer, and how typed numbers are cleaned.
 * The form tests record each submission in `sent` and judge by its contents or length.
 */
import { cleanup, fireEvent, render, screen, waitFor } from "@testing-library/react";
import { afterEach, expect, test } from "vitest";
import { Modal } from "../Modal";
import { Form, SubmitButton } from "./Form";
import { numberAsTyped } from "./numberAsTyped";

afterEach(cleanup);

test("a dialog that is asked for in a form sends itself alone", () => {
  const sent: string[] = [];
  render(
    <Form onSubmit={() => void sent.push("post")}>
      <Modal title="Ссылка" onClose={() => {}}>
        <Form onSubmit={() => void sent.push("link")}>
          <SubmitButton>Вставить</SubmitButton>
        </Form>
      </Modal>
    </Form>,
  );
  // React passes the submission up the component tree to the outer form, even from a dialog; the
  // inner form stops it, so "post" stays out.
  fireEvent.click(screen.getByText("Вставить"));
  expect(sent).toEqual(["link"]);
});

test("nothing is sent again before the answer, whatever has been typed", async () => {
  const sent: string[] = [];
  // Each submission puts its promise's resolver here, so the test decides when the answer comes.
  let answer = (): void => {};
  render(
    <Form
      onSubmit={() => {
        sent.push("Аня");
        return new Promise<void>((resolve) => (answer = resolve));
      }}
    >
      <input aria-label="Имя" />
      <SubmitButton>Пригласить</SubmitButton>
    </Form>,
  );
  const button = screen.getByText("Пригласить");
  const name = screen.getByLabelText("Имя");
  const typeAndSend = (value: string): void => {
    fireEvent.input(name, { target: { value } });
    fireEvent.click(button);
  };
  // The second press finds the first promise still pending and is dropped, though the text has
  // changed.
  typeAndSend("Аня");
  typeAndSend("Борис");
  expect(sent).toHaveLength(1);
  expect(button.getAttribute("aria-busy")).toBe("true");

  answer();
  await waitFor(() => expect(button.getAttribute("aria-busy")).toBe("false"));
  typeAndSend("Вера");
  expect(sent).toHaveLength(2);
});

// The minus stays, the comma becomes a point, and letters and blanks fall out.
test.each([
  ["-50", "-50"],
  ["1,5", "1.5"],
  ["1 000 Coins", "1000"],
])("a field for a number makes no other one of %j", (typed, shown) => {
  expect(numberAsTyped(typed)).toBe(shown);
});
