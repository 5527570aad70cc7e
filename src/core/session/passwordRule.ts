const PASSWORD_MIN_LENGTH = 8;

/** Said when a new password was sent and nobody has answered. */
export const PASSWORD_IN_DOUBT =
  "Сервис не ответил. Возможно, пароль уже изменён: попробуйте войти с новым.";

/** Why a new password can't be taken; null when it can. */
export function findPasswordFault(password: string): string | null {
  return password.length < PASSWORD_MIN_LENGTH ? "Пароль должен быть не короче 8 символов." : null;
}
