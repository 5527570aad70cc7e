/*
 * Fills a page with a large loading indicator.
 */
import { LoadingIndicator } from "../ui/LoadingIndicator";

export function LoadingPage() {
  return (
    <div className="page-shell loading-page">
      <LoadingIndicator size="lg" />
    </div>
  );
}
