/*
 * Puts the router inside the providers, so that routes find the session.
 */
import { AppProviders } from "./AppProviders";
import { AppRouter } from "./AppRouter";

export function App() {
  return (
    <AppProviders>
      <AppRouter />
    </AppProviders>
  );
}
