/** Thrown by any handler; the client shows the message as it stands. */
export class Refusal extends Error {
  constructor(
    readonly status: 400 | 401 | 403 | 404 | 409 | 413,
    message: string,
  ) {
    super(message);
  }
}

export const refuse = {
  input: (message = "Проверьте введённые данные.") => new Refusal(400, message),
  unauthorized: () => new Refusal(401, "Unauthorized"),
  csrf: () => new Refusal(403, "Invalid CSRF token"),
  right: (message = "Недостаточно прав.") => new Refusal(403, message),
  unknown: (message = "Не найдено.") => new Refusal(404, message),
  conflict: (message: string) => new Refusal(409, message),
  tooLarge: () => new Refusal(413, "Файл слишком большой."),
};

/** The record, or the refusal that stands for unknown and invisible alike. */
export function found<T>(record: T | null | undefined, message?: string): T {
  if (record === null || record === undefined) throw refuse.unknown(message);
  return record;
}
