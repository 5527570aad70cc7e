import { Outlet, useLocation } from "react-router";
import { useAuth } from "../core/session/AuthProvider";
import { useClientPart } from "../ui/clientPart";
import type { ClientPart } from "../ui/clientPart";
import { WindowTitleBar } from "../ui/title-bar/WindowTitleBar";
import { LoadingPage } from "./LoadingPage";
import { frame } from "./pages";
import { PageBoundary } from "./PageBoundary";
import { PageFailure } from "./PageFailure";
import { RequireAuth } from "./RequireAuth";

/**
 * The one route element of the signed-in pages: the frame, its providers and with them a running call live until the
 * address leaves these pages or the user signs out.
 */
export function Shell() {
  const userId = useAuth((auth) => auth.user?.id);
  const { View: AppLayout, failed } = useClientPart(frame, userId !== undefined);
  const { pathname } = useLocation();

  if (AppLayout) {
    return (
      <RequireAuth>
        {/* Nothing in it outlives its user. */}
        <AppLayout key={userId}>
          <PageBoundary path={pathname}>
            <Outlet />
          </PageBoundary>
        </AppLayout>
      </RequireAuth>
    );
  }
  // RequireAuth shows the same loading page, known by its key, so that its spinner goes on between the two waits.
  return (
    <RequireAuth>
      <WindowTitleBar />
      {failed ? <PageFailure onRetry={() => void frame.load()} /> : <LoadingPage key="loading" />}
    </RequireAuth>
  );
}

export function PageOnDemand({ page }: { page: ClientPart }) {
  const { View: Page, failed } = useClientPart(page);
  if (Page) {
    return <Page />;
  }
  return failed ? <PageFailure onRetry={() => void page.load()} /> : <LoadingPage />;
}
