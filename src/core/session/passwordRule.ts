const PASSWORD_MIN_LENGTH = 8;

/** Why a new password can't be taken; null when it can. */
export function findPasswordFault(password: string): string | null {
  return password.length < PASSWORD_MIN_LENGTH ? "Пароль должен быть не короче 8 символов." : null;
}
