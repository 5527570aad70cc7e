import { storedText } from "../storedPreference";

/** Changes with each sign-in of this browser, so that its other tabs hear at once whose it is. */
const mark = storedText("signedInMark");

export const signInMark = {
  renew(email: string): void {
    mark.write(email);
    // The tabs are told of both. Nobody who opens the browser later has to read who was here.
    mark.remove();
  },
  follow: (onSignIn: (email: string) => void) =>
    mark.follow((email) => {
      if (email) onSignIn(email);
    }),
};
