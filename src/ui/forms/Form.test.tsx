import { cleanup, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, expect, test } from "vitest";
import { Modal } from "../Modal";
import { Form, SubmitButton } from "./Form";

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
  fireEvent.click(screen.getByText("Вставить"));
  expect(sent).toEqual(["link"]);
});

test("a double press sends once, also when the answer comes in between", () => {
  const sent: string[] = [];
  render(
    <Form onSubmit={() => void sent.push("250")}>
      <SubmitButton>Поддержать</SubmitButton>
    </Form>,
  );
  for (const detail of [1, 2, 1]) fireEvent.click(screen.getByText("Поддержать"), { detail });
  expect(sent).toEqual(["250", "250"]);
});
