import { useEffect, useState } from "react";
import type { ReactNode } from "react";

const SIZE_PX = 180;

interface Props {
  text: string;
  alt: string;
  /** Beside the picture, once there is one. */
  children: ReactNode;
}

/** A text for the camera of another device, drawn here: it may be a secret. */
export function QrCode({ text, alt, children }: Props) {
  const [drawn, setDrawn] = useState<{ text: string; address: string } | null>(null);
  useEffect(() => {
    let isWanted = true;
    draw(text).then(
      (address) => isWanted && setDrawn({ text, address }),
      // The text itself stands beside it and can be typed in.
      (failure: unknown) => reportError(failure),
    );
    return () => {
      isWanted = false;
    };
  }, [text]);

  return drawn?.text === text ? (
    <figure className="account-qr">
      <img src={drawn.address} alt={alt} width={SIZE_PX} height={SIZE_PX} />
      <figcaption>{children}</figcaption>
    </figure>
  ) : null;
}

async function draw(text: string): Promise<string> {
  const { toDataURL } = await import("qrcode");
  return toDataURL(text, { width: SIZE_PX, margin: 1, errorCorrectionLevel: "M" });
}
