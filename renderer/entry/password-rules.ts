/** What an account's password needs: `label` in a checklist, `message` under a field. */
export const PASSWORD_RULES = [
  {
    key: "length",
    pattern: /.{8}/s,
    label: "Mínimo 8 caracteres",
    message: "La contraseña debe tener al menos 8 caracteres",
  },
  {
    key: "uppercase",
    pattern: /[A-Z]/,
    label: "Una letra mayúscula",
    message: "Debe contener al menos una letra mayúscula",
  },
  {
    key: "lowercase",
    pattern: /[a-z]/,
    label: "Una letra minúscula",
    message: "Debe contener al menos una letra minúscula",
  },
  {
    key: "special",
    pattern: /[^A-Za-z\d]/,
    label: "Un carácter especial",
    message: "Debe contener al menos un carácter especial",
  },
]

/** Beside the new password of an owner whom no cloud service knows. */
export const NOT_RECOVERABLE = "Anótala: si la olvidas, nadie puede recuperarla."

export const passwordRuleStates = (password: string) =>
  PASSWORD_RULES.map(({ key, label, pattern }) => ({ key, label, ok: pattern.test(password) }))

export const isPasswordValid = (password: string) => passwordRuleStates(password).every(({ ok }) => ok)

export function confirmError(password: string, confirmation: string): string {
  if (!confirmation) return "Confirme la contraseña"
  return confirmation === password ? "" : "Las contraseñas no coinciden"
}
