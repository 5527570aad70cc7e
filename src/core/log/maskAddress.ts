const SECRET_PARAMETER = /([?&]token=)[^&#]*/gi;

/** A page address fit for logs and reports: links from letters carry a one-time secret as "token". */
export function maskAddress(address: string): string {
  return address.replace(SECRET_PARAMETER, "$1***");
}
