/*
 * Decides which files of a batch may be attached and words the refusal of the others. Each file
 * first gets a MIME type, from what it declares or else from its extension, then passes the checks
 * of size and of free places. Refusals come back as texts for the user and are not thrown, so one
 * bad file does not stop the rest.
 */
import { formatNumber } from "../../../../common/formats/numbers.ts"
import {
  ALLOWED_ATTACHMENT_MIME_TYPES,
  type AttachmentMime,
  MAX_ATTACHMENTS_PER_MESSAGE,
} from "./ai-attachment.ts"

const KB = 1024
const MB = 1024 * KB
const MAX_ATTACHMENT_BYTES = 15 * MB

/** What stands for a type when the file declares none. */
const EXTENSION_MIME = new Map<string, AttachmentMime>([
  ["jpg", "image/jpeg"],
  ["jpeg", "image/jpeg"],
  ["png", "image/png"],
  ["webp", "image/webp"],
  ["heic", "image/heic"],
  ["heif", "image/heif"],
  ["pdf", "application/pdf"],
])

/** "340 KB", "10,5 MB" */
export function formatFileSize(size_bytes: number): string {
  // Written as a negated range so that NaN, which fails every comparison, ends here too.
  if (!(size_bytes >= 0 && size_bytes < Number.POSITIVE_INFINITY)) return "0 KB"
  // At least 1 KB is shown, so a file of a few bytes does not read as zero.
  return size_bytes < MB
    ? `${formatNumber(Math.max(1, size_bytes / KB))} KB`
    : `${formatNumber(size_bytes / MB, 1)} MB`
}

export function resolveAttachmentMime({
  type,
  name,
}: Pick<File, "type" | "name">): AttachmentMime | undefined {
  // A declared type wins over the name: "notas.pdf" declared as text/plain is refused. The
  // extension counts only when the type is missing or the generic octet-stream.
  const declared = type.toLowerCase()
  if (declared && declared !== "application/octet-stream")
    return ALLOWED_ATTACHMENT_MIME_TYPES.find((allowed) => allowed === declared)
  // Takes what follows the last dot, so "a.b.JPeG" gives "jpeg". Without a dot the index is -1 and
  // the whole name is looked up.
  return EXTENSION_MIME.get(name.slice(name.lastIndexOf(".") + 1).toLowerCase())
}

interface CheckedFiles {
  accepted: { file: File; mime_type: AttachmentMime }[]
  errors: string[]
}

/** Sorts out a batch of new files, when so many are on the list already. */
export function checkAttachmentFiles(files: File[], current_count: number): CheckedFiles {
  const accepted: CheckedFiles["accepted"] = []
  const errors: string[] = []
  let leftOver = 0
  // The free places are checked last, so a file refused for its type or size takes none.
  // `accepted` grows during the loop and counts with those already listed.
  for (const file of files) {
    const mime_type = resolveAttachmentMime(file)
    if (!mime_type) errors.push(`«${file.name}» no es una foto ni un PDF. Usa JPG, PNG, WEBP, HEIC o PDF.`)
    else if (file.size <= 0) errors.push(`«${file.name}» está vacío.`)
    else if (file.size > MAX_ATTACHMENT_BYTES)
      errors.push(`«${file.name}» pesa ${formatFileSize(file.size)}; el máximo es 15 MB.`)
    else if (current_count + accepted.length >= MAX_ATTACHMENTS_PER_MESSAGE) leftOver++
    else accepted.push({ file, mime_type })
  }
  if (leftOver) {
    const rest = leftOver === 1 ? "uno quedó" : `${leftOver} quedaron`
    errors.push(`Máximo ${MAX_ATTACHMENTS_PER_MESSAGE} archivos por mensaje: ${rest} por fuera.`)
  }
  return { accepted, errors }
}
