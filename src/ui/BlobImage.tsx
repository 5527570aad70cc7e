import type { ReactEventHandler } from "react";
import { buildApiUrl } from "../core/api/buildApiUrl";
import { useMissing } from "./useMissing";
import "./BlobImage.css";

interface Props {
  url?: string | null;
  alt: string;
  className?: string;
  onLoad?: ReactEventHandler<HTMLImageElement>;
  /** For who has something better to show than the placeholder. */
  onError?: () => void;
  /** Of the picture itself, where it is known before it has loaded. */
  width?: number;
  height?: number;
}

/** An image that the API serves; a placeholder stands for it when there is none or it can't be loaded. */
export function BlobImage({ url, ...image }: Props) {
  const address = buildApiUrl(url);
  // The key makes a new address start afresh, without the old picture.
  return <LoadedImage key={address} address={address} {...image} />;
}

function LoadedImage({
  address,
  alt,
  className = "",
  onError,
  ...image
}: Omit<Props, "url"> & { address: string }) {
  const [isMissing, noteMissing] = useMissing(address);
  if (!address || isMissing) {
    return <div className={`image-placeholder ${className}`} />;
  }
  return (
    <img
      src={address}
      alt={alt}
      className={className}
      loading="lazy"
      decoding="async"
      {...image}
      onError={() => {
        noteMissing();
        onError?.();
      }}
    />
  );
}
