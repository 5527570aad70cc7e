import { useEffect, useState } from "react";
import type { LinkPreview } from "../../core/records";
import { getLinkPreview, knownLinkPreview, previewTargetOf } from "./linkPreviews";

/** What stands behind the first link of a text. The last card stays until the next one is known. */
export function useLinkPreviewForText(text: string | null | undefined): LinkPreview | null {
  const target = previewTargetOf(text);
  // A message scrolled back into view has its full height at once.
  const [preview, setPreview] = useState(() => (target ? knownLinkPreview(target) : null));

  useEffect(() => {
    let isCurrent = true;
    void getLinkPreview(target).then((answer) => {
      if (isCurrent) setPreview(answer);
    });
    return () => {
      isCurrent = false;
    };
  }, [target]);

  return target ? preview : null;
}
