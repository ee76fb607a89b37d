/*
 * Sends one file to the assistant's service as a form and gives back the parsed attachment, or
 * throws. The second function turns whatever was thrown into a sentence for the user.
 */
import { api, payloadOf } from "../../../shell/http/api.ts"
import { ApiError, codeOf, failureText } from "../../../shell/http/api-error.ts"
import { type AiAttachment, parseAttachment } from "./ai-attachment.ts"

export async function uploadAiAttachment(file: File): Promise<AiAttachment> {
  const form = new FormData()
  form.set("file", file)
  const attachment = parseAttachment(await payloadOf(api.post("/ai/attachments", form)))
  // Status 0 matches no case below, so an unusable answer is described by the general message.
  if (!attachment) throw new ApiError(0, "Respuesta inválida del servidor al subir el archivo.")
  return attachment
}

const INVALID = "El archivo no es válido. Usa una foto (JPG, PNG, WEBP, HEIC) o un PDF."

export function describeUploadError(failure: unknown): string {
  // For a failure that is no ApiError the value is `false`, which also falls to the default.
  switch (failure instanceof ApiError && failure.status) {
    case 413:
      return "El archivo supera el máximo de 15 MB."
    case 422:
      return failureText(failure, INVALID)
    case 403:
      return codeOf(failure) === "AI_NOT_ENABLED"
        ? "El asistente no está habilitado para tu negocio."
        : "Tu rol no tiene acceso al asistente."
    case 503:
      return "No hay conexión con el servidor. Revisa tu internet."
    default:
      return "No se pudo subir el archivo. Intenta de nuevo."
  }
}
