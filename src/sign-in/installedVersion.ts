/*
 * Tells which version of the app is running, as a badge and a hint. The hook starts from the user
 * agent, which can be read at once, and then asks the desktop shell, whose answer takes
 * precedence.
 */
import { useEffect, useState } from "react";
import { askShell } from "../core/desktopShell";

/** The desktop shell names itself and its version in the user agent. */
const DESKTOP_VERSION_PATTERN = /velmoradesktop\/(\S+)/i;

interface InstalledVersionLabel {
  badge: string;
  hint: string;
}

function readDesktopVersionFromUserAgent(): string {
  // "VelmoraDesktop/2.1.0-beta Safari" gives "2.1.0-beta", since `\S+` stops at the space. Without
  // a match the label is that of the web client.
  return DESKTOP_VERSION_PATTERN.exec(navigator.userAgent)?.[1] ?? "";
}

function formatInstalledVersionLabel(version: string): InstalledVersionLabel {
  const trimmed = version.trim();
  return trimmed
    ? { badge: `DESKTOP v${trimmed}`, hint: `Установленная версия приложения: v${trimmed}` }
    : { badge: "WEB CLIENT", hint: "Вы используете веб-версию Velmora." };
}

export function useInstalledVersionInfo(): InstalledVersionLabel {
  const [version, setVersion] = useState(readDesktopVersionFromUserAgent);

  useEffect(() => {
    let shown = true;
    void askShell((shell) => shell.getAppVersion?.()).then((answer) => {
      // A blank or missing answer keeps the version from the user agent, and one that comes after
      // unmounting is dropped.
      if (answer?.trim() && shown) {
        setVersion(answer);
      }
    });
    return () => {
      shown = false;
    };
  }, []);

  return formatInstalledVersionLabel(version);
}
