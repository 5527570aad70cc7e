import { useLocation, useNavigate } from "react-router";

/**
 * Leads to a page as a link does: to the one that is open already it makes no further step, which would have to be taken
 * back with nothing to see.
 */
export function useGoTo(): (path: string) => Promise<void> {
  const { pathname, search } = useLocation();
  const navigate = useNavigate();
  return async (path) => navigate(path, { replace: path === pathname + search });
}
