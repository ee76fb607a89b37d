import { z } from "zod"
import { EMAIL_RE } from "../../../common/email-address.ts"
import { confirmError, PASSWORD_RULES } from "../password-rules.ts"

const required = (message: string) => z.string().trim().min(1, message)

const ownerSchema = (password: z.ZodString) =>
  z
    .object({
      company_name: required("El nombre del negocio es requerido"),
      name: required("El nombre es requerido"),
      lastname: required("El apellido es requerido"),
      email: required("El correo es requerido").regex(EMAIL_RE, "El correo electrónico es inválido"),
      password,
      confirmPassword: z.string(),
    })
    .superRefine(({ password, confirmPassword }, context) => {
      const message = confirmError(password, confirmPassword)
      if (message) context.addIssue({ code: "custom", path: ["confirmPassword"], message })
    })

/** A new business and its owner, on this machine or in the cloud. A field shows its first failing rule. */
export const setupSchema = ownerSchema(
  PASSWORD_RULES.reduce((text, { pattern, message }) => text.regex(pattern, message), z.string()),
)

/** The same business again. Its account took its password under the rules of its day. */
export const reconnectionSchema = ownerSchema(z.string().regex(/\S/, "Ingresa la contraseña"))
