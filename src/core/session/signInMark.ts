import { storedText } from "../storedPreference";
import { uniqueId } from "../uniqueId";

/** Changes with each sign-in of this browser, so that its other tabs hear of it at once. */
const mark = storedText("signedInMark");

export const signInMark = {
  renew: () => mark.write(uniqueId()),
  follow: (onSignIn: () => void) => mark.follow(onSignIn),
};
