/*
 * Shows the sessions of the account as a list of devices. The card takes the reading from the
 * account settings and leaves its loading, failed and empty states to `ListState`. The list puts
 * the current device first and keeps the others folded until the button is pressed, and each row
 * is drawn from one session record.
 */
import { Monitor, Smartphone } from "lucide-react";
import { useState } from "react";
import { formatDateTime } from "../../core/dates";
import { describeUserAgent } from "../../core/people/deviceNames";
import type { AuthSession, Time } from "../../core/records";
import { SettingsCard } from "../../ui/settings/SettingsCard";
import { ListState } from "../../ui/states/ListState";
import { useAccountSettings } from "../accountSettings";
import { useShownReading } from "../../ui/useShownReading";

/** Where the account is signed in. */
export function DevicesCard() {
  // `load` is taken out because it serves as the retry; what remains of the reading goes to
  // `ListState` as it is.
  const { value: devices, load, ...state } = useShownReading(useAccountSettings().devices);
  return (
    <SettingsCard title="Активные устройства">
      <ListState
        {...state}
        loadingLabel="Загрузка списка устройств..."
        onRetry={() => void load()}
        isEmpty={devices.length === 0}
        empty="Активных устройств не найдено."
      >
        <Devices devices={devices} />
      </ListState>
    </SettingsCard>
  );
}

/**
 * Whether the others are shown is kept in this component alone, so it starts folded each time the
 * list is mounted.
 */
function Devices({ devices }: { devices: readonly AuthSession[] }) {
  const [showsAll, setShowsAll] = useState(false);
  // The current device leads wherever it stood in the answer, and a line of text takes its place
  // when no session is flagged. The button counts only the others: of four sessions with one
  // current it says 3.
  const current = devices.find((device) => device.current);
  const others = devices.filter((device) => !device.current);
  return (
    <>
      <ul className="account-devices">
        {current ? (
          <Device {...current} />
        ) : (
          <li className="muted">Текущее устройство не найдено.</li>
        )}
        {showsAll && others.map((device) => <Device key={device.id} {...device} />)}
      </ul>
      {others.length > 0 && (
        <button
          type="button"
          className="btn-ghost btn-small account-more"
          aria-expanded={showsAll}
          onClick={() => setShowsAll(!showsAll)}
        >
          {showsAll ? "Скрыть остальные устройства" : `Показать все устройства (${others.length})`}
        </button>
      )}
    </>
  );
}

/**
 * Gets the fields of a session as props. A session without a time of last use shows the time it
 * was created instead.
 */
function Device({ userAgent, current, ipAddress, lastUsedAt, createdAt, expiresAt }: AuthSession) {
  // Affects the icon only; the name comes from `describeUserAgent`. The match ignores case, so
  // "iPhone" gives the phone, and whatever has none of the four words gets the monitor.
  const Icon = /mobile|android|iphone|ipad/i.test(userAgent) ? Smartphone : Monitor;
  return (
    <li className="row account-device">
      <Icon aria-hidden strokeWidth={1.75} />
      <span className="row-text">
        <span className="account-device-name">
          <span className="row-title">{describeUserAgent(userAgent)}</span>
          {current && <span className="account-pill is-good">Текущее</span>}
        </span>
        <span className="caption tabular">
          {ipAddress ? `IP: ${ipAddress}` : "IP неизвестен"} • Последняя активность:{" "}
          {timeOf(lastUsedAt ?? createdAt)}
        </span>
      </span>
      <span className="caption tabular">истекает {timeOf(expiresAt)}</span>
    </li>
  );
}

/**
 * `||` rather than `??`, so that an empty text from the formatter is replaced too. Being a
 * constant, it exists only once the module has been evaluated, which is early enough because the
 * rows call it while rendering.
 */
const timeOf = (time: Time | null | undefined) => formatDateTime(time) || "Неизвестно";
