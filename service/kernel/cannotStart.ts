/** Something that whoever starts the service can put right himself; the message says how. */
export class CannotStart extends Error {}
