import { type AttachmentMime, isThumbnail } from "./ai-attachment.ts"

const THUMBNAIL_MAX_SIDE = 160
const THUMBNAIL_QUALITY = 0.6
/** What every window can decode. */
const DECODABLE: AttachmentMime[] = ["image/jpeg", "image/png", "image/webp"]

function draw(image: ImageBitmap): string {
  const scale = Math.min(1, THUMBNAIL_MAX_SIDE / Math.max(image.width, image.height))
  const canvas = document.createElement("canvas")
  canvas.width = Math.max(1, Math.round(image.width * scale))
  canvas.height = Math.max(1, Math.round(image.height * scale))
  const paper = canvas.getContext("2d")!
  // JPEG has no transparency: it would turn black.
  paper.fillStyle = "#ffffff"
  paper.fillRect(0, 0, canvas.width, canvas.height)
  paper.drawImage(image, 0, 0, canvas.width, canvas.height)
  return canvas.toDataURL("image/jpeg", THUMBNAIL_QUALITY)
}

/** A small preview of a photo. A file of which none can be made does without. */
export async function createThumbnail(file: File, mime_type: AttachmentMime): Promise<string | undefined> {
  if (!DECODABLE.includes(mime_type)) return undefined
  let image: ImageBitmap | undefined
  try {
    image = await createImageBitmap(file)
    const thumbnail = draw(image)
    return isThumbnail(thumbnail) ? thumbnail : undefined
  } catch {
    return undefined
  } finally {
    image?.close()
  }
}
