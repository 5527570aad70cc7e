import { act, cleanup, render, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { clientPart } from "../ui/clientPart";
import { PageBoundary } from "./PageBoundary";
import { PageOnDemand } from "./Shell";

const reported = vi.fn<(error: unknown) => void>();

beforeEach(() => {
  reported.mockClear();
  vi.stubGlobal("reportError", reported);
  vi.spyOn(console, "error").mockReturnValue();
});
afterEach(cleanup);

const FAILURE = "Не удалось открыть страницу.";

test("a page that doesn't load says so, is reported, and gets another try at the next visit", async () => {
  const importer = vi
    .fn<() => Promise<{ default: () => string }>>()
    .mockRejectedValueOnce(new Error("offline"))
    .mockResolvedValue({ default: () => "Настройки" });
  const page = clientPart("settings-route", importer);

  const first = render(<PageOnDemand page={page} />);
  expect(screen.getByText("Загрузка...")).toBeDefined();
  expect(await screen.findByText(FAILURE)).toBeDefined();
  expect(reported).toHaveBeenCalledTimes(1);
  first.unmount();

  const second = render(<PageOnDemand page={page} />);
  expect(await screen.findByText("Настройки")).toBeDefined();
  second.unmount();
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
  );
  expect(screen.getByText(FAILURE)).toBeDefined();
  expect(reported).toHaveBeenCalledTimes(1);
  act(() => rerender(<PageBoundary path="/dm/8">Диалог</PageBoundary>));
  expect(screen.getByText("Диалог")).toBeDefined();
});
