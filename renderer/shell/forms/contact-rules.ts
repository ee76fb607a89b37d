/*
 * Zod string rules that trim first, so spaces alone fail a required text but pass an optional
 * e-mail.
 */
import { z } from "zod"
import { EMAIL_RE } from "../../../common/email-address.ts"

export const requiredText = (message: string) => z.string().trim().min(1, message)

export const optionalText = z.string().trim()

export const optionalEmail = optionalText.refine(
  (email) => !email || EMAIL_RE.test(email),
  "Correo electrónico inválido",
)
