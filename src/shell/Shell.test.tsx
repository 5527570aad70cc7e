/*
 * Checks how a page recovers from its two kinds of failure: its code doesn't load, or it throws
 * while drawing. Both must show the same failure text and reach the global `reportError`, which is
 * replaced by a spy.
 */
import { act, cleanup, render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { MemoryRouter } from "react-router";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { clientPart } from "../ui/clientPart";
import { PageBoundary } from "./PageBoundary";
import { PageOnDemand } from "./Shell";

const reported = vi.fn<(error: unknown) => void>();

beforeEach(() => {
  // The spy is shared by the whole file, so its calls are forgotten before each test that counts
  // them.
  reported.mockClear();
  vi.stubGlobal("reportError", reported);
  // React also logs errors caught by a boundary; this keeps them out of the output.
  vi.spyOn(console, "error").mockReturnValue();
});
afterEach(cleanup);

const FAILURE = "Не удалось открыть страницу";
const inRouter = { wrapper: MemoryRouter };

test.each([
  ["on a press", () => userEvent.click(screen.getByRole("button", { name: "Повторить" }))],
  ["with the next line", () => act(() => window.dispatchEvent(new Event("online")))],
])("a page that doesn't load says so, is reported, and is tried again %s", async (_, tryAgain) => {
  // Only the first import fails, so one retry is enough and the count ends at two.
  const importer = vi
    .fn<() => Promise<{ default: () => string }>>()
    .mockRejectedValueOnce(new Error("offline"))
    .mockResolvedValue({ default: () => "Настройки" });
  const page = clientPart("settings-route", importer);

  const first = render(<PageOnDemand page={page} />, inRouter);
  expect(screen.getByText("Загрузка...")).toBeDefined();
  expect(await screen.findByText(FAILURE)).toBeDefined();
  expect(reported).toHaveBeenCalledTimes(1);

  await tryAgain();
  expect(await screen.findByText("Настройки")).toBeDefined();
  first.unmount();
  // Drawn without a router and checked without waiting: the loaded part is reused, and the
  // importer isn't called again.
  render(<PageOnDemand page={page} />);
  expect(screen.getByText("Настройки"), "once there, a part shows at once").toBeDefined();
  expect(importer).toHaveBeenCalledTimes(2);
});

test("a page that breaks leaves the next one alone", () => {
  const Broken = () => {
    throw new Error("broken");
  };
  const { rerender } = render(
    <PageBoundary path="/dm/7">
      <Broken />
    </PageBoundary>,
    inRouter,
  );
  expect(screen.getByText(FAILURE)).toBeDefined();
  expect(reported).toHaveBeenCalledTimes(1);
  // The changed path clears the failure; under "/dm/7" the boundary would go on showing it.
  act(() => rerender(<PageBoundary path="/dm/8">Диалог</PageBoundary>));
  expect(screen.getByText("Диалог")).toBeDefined();
});
