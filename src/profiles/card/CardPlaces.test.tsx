/*
 * Tests the voice section of a profile card against a real voice store and an in-memory router:
 * when its button can be pressed, and what a press leaves behind in the address and the pending
 * join.
 */
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { createMemoryRouter, RouterProvider } from "react-router";
import { afterEach, expect, test, vi } from "vitest";
import type { Channel } from "../../core/records";
import { takePendingVoiceJoin } from "../../guild-voice/pendingVoiceJoin";
import { useVoiceStore, VoiceProvider } from "../../voice/VoiceProvider";
import type { VoiceStore } from "../../voice/VoiceProvider";
import { CardVoice } from "./CardPlaces";

afterEach(cleanup);

function renderVoice(voiceChannelId: number | string | null) {
  const onClose = vi.fn<() => void>();
  const place = { guildId: 5, guildName: "Сад", voiceChannelName: "Беседка", voiceChannelId };
  // Assigned while `Page` renders, which happens inside `render` below, so it is set by the time
  // of the return.
  let voice!: VoiceStore;
  function Page() {
    voice = useVoiceStore();
    return <CardVoice {...place} onClose={onClose} />;
  }
  // The path matches any address, so the section stays mounted after the button has navigated.
  const router = createMemoryRouter([{ path: "*", element: <Page /> }]);
  render(
    <VoiceProvider>
      <RouterProvider router={router} />
    </VoiceProvider>,
  );
  return { voice, onClose, address: () => router.state.location };
}

const button = () => screen.queryByRole<HTMLButtonElement>("button", { name: "Подключиться" });

test("joining from a card is the user's own choice, unless he is there", () => {
  // The id is a string here and a number in the store: the two must still count as the same
  // channel.
  const { voice, onClose, address } = renderVoice("6");
  expect(screen.getByText("В голосовом канале сервера Сад: Беседка")).toBeDefined();
  act(() => voice.setState({ voiceChannel: { id: 6 } as Channel, voiceConnected: true }));
  expect(button()!.disabled).toBe(true);
  // The store still names channel 6, but the user is no longer connected, so the button works
  // again.
  act(() => voice.setState({ voiceConnected: false, voiceLeft: true }));
  fireEvent.click(button()!);
  expect(address()).toMatchObject({ pathname: "/guilds/5", search: "?channel=6" });
  // The press leaves a join request for guild 5, which is taken here.
  expect(takePendingVoiceJoin(5)).toMatchObject({ channelId: 6 });
  expect(onClose).toHaveBeenCalled();
});

test("a channel without an id can't be joined", () => {
  // An id of 0 counts as none, just as null would.
  renderVoice(0);
  expect(button()).toBeNull();
});
