/** Of the catalogue's header: a narrower picture would be cropped there. */
const TARGET_RATIO = 4.3
const MAX_CANVAS_WIDTH = 3400
const BASE_FILL = "#f4f4f5"

/**
 * How to widen a picture to the header's proportions: the canvas, and the scales at which the picture covers it
 * and fits into it. Null for a picture that is wide enough.
 */
export function planCoverFit(width: number, height: number) {
  if (!(width > 0 && height > 0) || width / height >= TARGET_RATIO) return null
  const wide = Math.round(height * TARGET_RATIO)
  const scale = Math.min(1, MAX_CANVAS_WIDTH / wide)
  const canvas = { width: Math.round(wide * scale), height: Math.round(height * scale) }
  const scales = [canvas.width / width, canvas.height / height]
  return { ...canvas, backdropScale: Math.max(...scales), pictureScale: Math.min(...scales) }
}

/** The whole picture, before a blurred copy of itself that fills the sides. What can't be drawn is left as it is. */
export async function fitCoverImage(file: File): Promise<File> {
  try {
    const picture = await createImageBitmap(file)
    const plan = planCoverFit(picture.width, picture.height)
    if (!plan) return file
    const canvas = new OffscreenCanvas(plan.width, plan.height)
    const pen = canvas.getContext("2d")!
    const draw = (scale: number) => {
      const [width, height] = [picture.width * scale, picture.height * scale]
      pen.drawImage(picture, (plan.width - width) / 2, (plan.height - height) / 2, width, height)
    }
    pen.fillStyle = BASE_FILL
    pen.fillRect(0, 0, plan.width, plan.height)
    pen.filter = "blur(44px) brightness(0.82) saturate(1.1)"
    draw(plan.backdropScale)
    pen.filter = "none"
    draw(plan.pictureScale)
    const type = "image/jpeg"
    return new File([await canvas.convertToBlob({ type, quality: 0.9 })], "catalog-cover.jpg", { type })
  } catch {
    return file
  }
}
