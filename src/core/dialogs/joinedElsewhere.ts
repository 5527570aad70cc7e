/**
 * The service's reason when a user has joined a call or a voice room on another device since. A client that is
 * given it stays out, where it would try again after any other.
 */
export const JOINED_ELSEWHERE = "Вы подключились с другого устройства.";
