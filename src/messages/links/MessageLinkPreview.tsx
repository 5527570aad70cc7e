import { memo } from "react";
import { parseAddress } from "../../core/addresses";
import { fileAddress } from "../../core/api/fileAddress";
import { clampTextLength } from "../../core/api/textLimits";
import type { LinkPreview } from "../../core/records";
import { useMissing } from "../../ui/useMissing";
import { useLinkPreviewForText } from "./useLinkPreviewForText";
import { toWebAddress } from "./webAddress";
import "./MessageLinkPreview.css";

/** More than the card has room for: some pages describe themselves without end. */
const MAX_LENGTH = 300;

interface Props {
  /** The message's text as it was written. */
  text: string | null | undefined;
}

/** A card for the page behind a message's first link. */
export const MessageLinkPreview = memo(function MessageLinkPreview({ text }: Props) {
  const preview = useLinkPreviewForText(text);
  const address = preview && (toWebAddress(preview.url) ?? toWebAddress(preview.sourceUrl));
  return address ? <Card preview={preview} address={address} /> : null;
});

function Card({ preview, address }: { preview: LinkPreview; address: string }) {
  const image = fileAddress(preview.image);
  // Another site's picture may be gone: the words are enough then.
  const [isMissing, noteMissing] = useMissing(image);
  const [title, description, siteName] = [preview.title, preview.description, preview.siteName].map(
    (text) => clampTextLength(text, MAX_LENGTH),
  );
  const host = parseAddress(address)?.hostname.replace(/^www\./i, "");
  const site = siteName || host;
  return (
    <a className="link-preview" href={address} target="_blank" rel="noopener noreferrer">
      {image && !isMissing && (
        <img src={image} alt={title || "Link preview"} loading="lazy" onError={noteMissing} />
      )}
      <span className="link-preview-text">
        {site && <span className="link-preview-site truncate">{site}</span>}
        {title && <b className="link-preview-title">{title}</b>}
        {description && <span className="link-preview-description">{description}</span>}
        {host && <span className="link-preview-host truncate">{host}</span>}
      </span>
    </a>
  );
}
