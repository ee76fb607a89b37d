/*
 * Lets the user pick, drop, replace or remove the image of a product form, and shows the picture
 * as it would be after saving. A click on the zone opens the file picker; a picked and a dropped
 * file both go through take, which checks the file and passes it to the image state. Nothing is
 * uploaded from here, since that state keeps the choice until the product is saved.
 */
import { ImageIcon, X } from "lucide-react"
import { useEffect, useRef, useState } from "react"
import { resolveImageSrc } from "../../shell/catalogue/image-source.ts"
import { FilePicker } from "../../shell/kit/fields/file-picker.tsx"
import { IconButton } from "../../shell/kit/icon-button.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { ProductImage } from "../../shell/kit/product-image.tsx"
import { Spinner } from "../../shell/kit/spinner.tsx"
import { buildImageHint, IMAGE_ACCEPT_ATTRIBUTE, validateProductImageFile } from "./image-rules.ts"
import type { ProductImageState } from "./use-product-image.ts"

function useLocalPreview(file: File | null) {
  const [address, setAddress] = useState<string>()
  useEffect(() => {
    if (!file) return
    const made = URL.createObjectURL(file)
    setAddress(made)
    // An object URL keeps its file in memory until it is revoked, so this runs when another file
    // takes its place or the dropzone is unmounted.
    return () => URL.revokeObjectURL(made)
  }, [file])
  // The state still holds the last address after the file is gone, and that address is revoked by
  // then. Asking for the file first keeps it from being shown.
  return file ? address : undefined
}

export function ImageDropzone({ image, disabled }: { image: ProductImageState; disabled: boolean }) {
  const zone = useRef<HTMLButtonElement>(null)
  const picker = useRef<HTMLInputElement>(null)
  const [problem, setProblem] = useState<string>()
  const [isOver, setOver] = useState(false)
  // A file just picked comes before the stored image.
  const preview = useLocalPreview(image.pendingFile) ?? resolveImageSrc(image.previewUrl)
  // A stored image whose address does not load can still be removed.
  const hasImage = Boolean(preview) || image.hasStoredImage

  const take = (file: File | undefined) => {
    // Dropping something that is not a file, such as selected text, gives undefined here.
    if (!file || disabled) return
    const refusal = validateProductImageFile(file, image.settings)
    // A file that passes also clears the message of the one before it. A refused file changes
    // nothing but the message: the earlier choice stays.
    setProblem(refusal?.message)
    if (!refusal) image.selectImage(file)
  }

  return (
    <div className="relative grid gap-1.5">
      <div className={joinClasses("image-zone", isOver && "over", problem && "refused")}>
        <button
          ref={zone}
          type="button"
          aria-label={hasImage ? "Cambiar imagen" : "Cargar imagen"}
          disabled={disabled}
          onClick={() => picker.current?.click()}
          onDragOver={(event) => {
            // Browsers accept a drop only where the dragover event is cancelled.
            event.preventDefault()
            setOver(!disabled)
          }}
          onDragLeave={() => setOver(false)}
          onDrop={(event) => {
            // Without this the browser would handle the dropped file itself, for example by
            // opening it in place of the page.
            event.preventDefault()
            setOver(false)
            take(event.dataTransfer.files[0])
          }}
        />
        <span className="picture">
          <ProductImage url={preview} alt="Imagen del producto" fallback={<ImageIcon aria-hidden />} />
          {image.isUploading && <Spinner />}
        </span>
        <span>
          {hasImage ? "Cambiar imagen" : "Arrastra una imagen o haz clic"}
          <small>{buildImageHint(image.settings)}</small>
        </span>
      </div>
      {hasImage && !disabled && (
        <IconButton
          icon={X}
          className="absolute top-2 right-2"
          label="Quitar imagen"
          onClick={() => {
            // The message may still be about a refused file, so it is cleared together with the
            // image.
            setProblem(undefined)
            image.removeImage()
            // This button goes with the image.
            zone.current?.focus()
          }}
        />
      )}
      <FilePicker ref={picker} accept={IMAGE_ACCEPT_ATTRIBUTE} onPick={take} />
      {problem && (
        <span role="alert" className="is-bad text-xs font-medium">
          {problem}
        </span>
      )}
    </div>
  )
}
