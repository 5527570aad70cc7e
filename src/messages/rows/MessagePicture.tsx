import { BlobImage } from "../../ui/BlobImage";

interface Size {
  width: number;
  height: number;
}

/** A row that scrolls back into view then has its full height at once. */
const knownSizes = new Map<string, Size>();
const MAX_KEPT = 1000;

interface Props {
  url: string;
  alt: string;
  onError?: () => void;
}

/** A picture inside a message. */
export function MessagePicture({ url, alt, onError }: Props) {
  return (
    <BlobImage
      url={url}
      alt={alt}
      {...knownSizes.get(url)}
      onError={onError}
      onLoad={({ currentTarget: { naturalWidth: width, naturalHeight: height } }) => {
        if (knownSizes.size >= MAX_KEPT) knownSizes.clear();
        knownSizes.set(url, { width, height });
      }}
    />
  );
}
