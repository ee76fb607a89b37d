const PASSWORD_MIN = 8

/** The server would take any. */
export const isPasswordLongEnough = (password: string) => password.trim().length >= PASSWORD_MIN

export const PASSWORD_TOO_SHORT = `La contraseña debe tener al menos ${PASSWORD_MIN} caracteres`

export const USERNAME_MISSING = "El usuario es obligatorio"
