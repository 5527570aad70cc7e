/*
 * Polls the running call for its connection quality and shows the result as an icon, a title and a
 * table. The measurements live in a small store made once for each mounted control; the polling
 * effect writes to it and the component draws from it. Another call stops the polling, forgets the
 * old measurements and starts afresh.
 */
import { Signal, SignalLow, SignalMedium, SignalZero } from "lucide-react";
import { useEffect, useState } from "react";
import { useStore } from "zustand";
import { subscribeSharedInterval } from "../../core/sharedIntervals";
import { useCallUiStore } from "../../voice/CallUiProvider";
import { callKeyOf, useCallHud } from "./useCallHud";
import { CallPopup } from "./CallPopup";
import { createCallQuality, qualityLevel } from "./callQuality";
import type { CallQuality } from "./callQuality";

const POLL_MS = 1200;
/**
 * Keyed by the results of `qualityLevel`, which also end the button's class name.
 */
const ICONS = { unknown: SignalZero, poor: SignalLow, warn: SignalMedium, good: Signal };

/** How good the connection is, at a glance and in figures. */
export function QualityControl() {
  const quality = useCallQuality();
  const { ping } = quality;
  const level = qualityLevel(quality);
  const Icon = ICONS[level];
  return (
    <CallPopup
      button={{
        className: `btn-icon taskbar-call-button is-quality-${level}`,
        title: `Качество связи${ping === null ? "" : ` · Пинг ${ping} ms`}`,
        children: <Icon size={20} strokeWidth={2} aria-hidden />,
      }}
    >
      <b>Качество связи</b>
      <QualityFigures quality={quality} />
    </CallPopup>
  );
}

function QualityFigures({ quality: { ping, stats } }: { quality: CallQuality }) {
  const server = useCallHud((hud) => hud.voiceServerLabel);
  // A row without a value stays and shows a dash. ICE joins type and protocol, as in "ICE
  // relay/udp", or reads "ICE relay" when the protocol is missing.
  const rows = {
    Пинг: withUnit(ping, " ms"),
    Потери: withUnit(stats?.packetLossPct, "%"),
    Джиттер: withUnit(stats?.jitterMs, " ms"),
    ICE: stats?.iceType && `ICE ${[stats.iceType, stats.iceProtocol].filter(Boolean).join("/")}`,
    Сервер: server,
  };
  return (
    <dl className="taskbar-call-figures">
      {Object.entries(rows).map(([name, value]) => (
        <div key={name}>
          <dt>{name}</dt>
          <dd>{value || "—"}</dd>
        </div>
      ))}
    </dl>
  );
}

/** Measures regularly. Changes of the record do not restart it, another call does. */
function useCallQuality(): CallQuality {
  const callUi = useCallUiStore();
  const callKey = useCallHud(callKeyOf);
  // The initializer runs for the first draw only, so the store and its readings stay the same
  // through later ones.
  const [quality] = useState(createCallQuality);
  useEffect(() => {
    const { poll, forget } = quality.getState();
    // Measures at once and then every 1200 ms. Each round reads the record of that moment, which
    // is why a changed record needs no restart.
    const stop = subscribeSharedInterval(
      "taskbar:voice-quality",
      () => void poll(callUi.getState().hud),
      POLL_MS,
      { immediate: true },
    );
    // The interval stops before the readings are dropped, so no new round starts on the emptied
    // store for the old call.
    return () => {
      stop();
      forget();
    };
  }, [callUi, callKey, quality]);
  return useStore(quality);
}

function withUnit(value: number | null | undefined, unit: string): string | null {
  // Zero is a measurement: 0 becomes "0%", a non-empty string that also gets past the dash in the
  // table. Only null and undefined count as missing.
  return value === null || value === undefined ? null : `${value}${unit}`;
}
