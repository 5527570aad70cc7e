/** Ends where an address ends, so that one inside a longer text is masked too. */
const SECRET_PARAMETER = /([?&]token=)[^&#\s"'<>]+/gi;

/**
 * Links from letters carry a one-time secret as "token", which no log and no report may hold. The
 * dev log and the telemetry pass everything through here.
 */
export function maskAddress(address: string): string {
  return address.replace(SECRET_PARAMETER, "$1***");
}
