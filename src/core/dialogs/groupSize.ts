/** With whoever has made the group. */
export const MOST_IN_GROUP = 15;
