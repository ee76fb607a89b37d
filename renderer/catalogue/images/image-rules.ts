/**
 * Keeps the accepted image types and the size limit together, so that the picker's filter, the
 * hint and the check of a chosen file agree.
 */
export interface ImageSettings {
  enabled: boolean
  max_size_mb: number
}

export const DEFAULT_IMAGE_SETTINGS: ImageSettings = { enabled: false, max_size_mb: 2 }

const IMAGE_TYPES = ["image/jpeg", "image/png", "image/webp"]

export const IMAGE_ACCEPT_ATTRIBUTE = IMAGE_TYPES.join()

export const buildImageHint = ({ max_size_mb }: ImageSettings) => `JPG, PNG o WebP, hasta ${max_size_mb} MB`

/** Null for a file that the cloud service will take. */
export function validateProductImageFile(file: File, { max_size_mb }: ImageSettings) {
  if (!IMAGE_TYPES.includes(file.type)) return { message: "Elige una imagen JPG, PNG o WebP." }
  if (file.size === 0) return { message: "El archivo está vacío." }
  // A file of exactly the limit passes: with 2 MB that is 2 × 1024 × 1024 = 2,097,152 bytes.
  if (file.size > max_size_mb * 1024 * 1024) return { message: `La imagen pesa más de ${max_size_mb} MB.` }
  return null
}
