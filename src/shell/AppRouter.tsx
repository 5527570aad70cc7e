import { useEffect, useEffectEvent, useLayoutEffect } from "react";
import {
  BrowserRouter,
  generatePath,
  Link,
  Navigate,
  Route,
  Routes,
  useLocation,
  useNavigationType,
  useParams,
} from "react-router";
import { getCookie } from "../core/api/cookies";
import { LoginPage } from "../sign-in/LoginPage";
import { ReferralLandingPage } from "../sign-in/ReferralLandingPage";
import { RegisterPage } from "../sign-in/RegisterPage";
import { ResetPasswordPage } from "../sign-in/ResetPasswordPage";
import { VerifyEmailPage } from "../sign-in/VerifyEmailPage";
import { DeadEnd } from "../ui/states/DeadEnd";
import { frame, FRAME_PAGES, inviteJoinPage } from "./pages";
import { RequireAuth } from "./RequireAuth";
import { PageOnDemand, Shell } from "./Shell";

export function AppRouter() {
  useEffect(fetchFrameEarly, []);
  return (
    // A page comes with its address: what somebody presses or hears of in between would belong to neither.
    <BrowserRouter useTransitions={false}>
      <PageTop />
      <Routes>
        <Route path="/login" element={<LoginPage />} />
        <Route path="/register" element={<RegisterPage />} />
        <Route path="/verify-email" element={<VerifyEmailPage />} />
        <Route path="/reset-password" element={<ResetPasswordPage />} />
        <Route path="/ref/:code" element={<ReferralLandingPage />} />
        <Route
          path="/invite/:code"
          element={
            <RequireAuth>
              <PageOnDemand page={inviteJoinPage} />
            </RequireAuth>
          }
        />

        <Route element={<Shell />}>
          {FRAME_PAGES.map(({ path, page }) => (
            <Route key={path} path={path} element={<PageOnDemand page={page} />} />
          ))}
          {/* In the frame too: a wrong link pressed during a call must not end it. */}
          <Route path="*" element={<UnknownAddress />} />
        </Route>

        <Route path="/" element={<Navigate to="/homepage" replace />} />
        <Route path="/channels/@me" element={<Navigate to="/homepage" replace />} />
        <Route path="/friends" element={<Navigate to="/dm" replace />} />
        <Route path="/groups" element={<Navigate to="/guilds" replace />} />
        <Route path="/groups/:id" element={<GuildRedirect />} />
        <Route path="/channels/:id" element={<GuildRedirect />} />
        <Route path="/channels/:id/:channelId" element={<GuildRedirect />} />
      </Routes>
    </BrowserRouter>
  );
}

/**
 * On a phone the window itself scrolls and stays where it is when another page comes, which has to begin at its top.
 * On the way back the browser leads to where one was.
 */
function PageTop() {
  const { pathname } = useLocation();
  const isWayBack = useNavigationType() === "POP";
  const begin = useEffectEvent(() => isWayBack || window.scrollTo(0, 0));
  useLayoutEffect(() => void begin(), [pathname]);
  return null;
}

/** Redirects the former addresses of guilds. */
function GuildRedirect() {
  const { id = "" } = useParams();
  return <Navigate to={generatePath("/guilds/:id", { id })} replace />;
}

/**
 * The screens before sign-in do without the frame. It is fetched beside the first requests when there
 * seems to be a session, else as soon as somebody fills in a form.
 */
function fetchFrameEarly(): (() => void) | undefined {
  const fetchFrame = () => void frame.load();
  if (getCookie("csrf_token") !== undefined) {
    fetchFrame();
    return undefined;
  }
  window.addEventListener("input", fetchFrame, { once: true });
  return () => window.removeEventListener("input", fetchFrame);
}

function UnknownAddress() {
  return (
    <DeadEnd title="Страница не найдена" text="Возможно, в адресе опечатка или ссылка устарела.">
      <Link className="btn" to="/homepage">
        На главную
      </Link>
    </DeadEnd>
  );
}
