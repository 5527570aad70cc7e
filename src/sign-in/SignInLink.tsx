import { Link } from "react-router";
import type { LinkProps } from "react-router";
import { useAuth } from "../core/session/AuthProvider";

/** Leads to the form, and into the app whoever is signed in already. */
export function SignInLink(props: Omit<LinkProps, "to">) {
  const isSignedOut = useAuth(({ user, loading }) => !user && !loading);
  return <Link {...props} to={isSignedOut ? "/login" : "/homepage"} />;
}
