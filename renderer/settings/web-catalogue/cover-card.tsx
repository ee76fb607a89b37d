/*
 * Shows the catalogue's cover and lets the user replace or remove it. A picked file is checked,
 * widened to the header's proportions if need be and uploaded; the removal shares the same path
 * for its progress and its errors. The card keeps no copy of the picture: it draws the one in
 * `company`, so a new cover appears when a refreshed record comes in.
 */
import { ImageIcon, Trash2, Upload } from "lucide-react"
import { useRef, useState } from "react"
import type { CompanyRecord } from "../../../common/access/business.ts"
import {
  DEFAULT_IMAGE_SETTINGS,
  IMAGE_ACCEPT_ATTRIBUTE,
  validateProductImageFile,
} from "../../catalogue/images/image-rules.ts"
import { resolveImageSrc } from "../../shell/catalogue/image-source.ts"
import { useRunning } from "../../shell/forms/use-running.ts"
import { Alert } from "../../shell/kit/alert.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { FilePicker } from "../../shell/kit/fields/file-picker.tsx"
import { ProductImage } from "../../shell/kit/product-image.tsx"
import { Spinner } from "../../shell/kit/spinner.tsx"
import { SettingsCard } from "../settings-card.tsx"
import {
  COVER_MAX_MB,
  extractCoverError,
  extractError,
  removeCatalogCover,
  uploadCatalogCover,
} from "./catalogue-service.ts"
import { fitCoverImage } from "./cover-image.ts"

/**
 * Only the size limit differs from the default image rules; it is the same constant that the text
 * under the buttons names.
 */
const COVER_IMAGE_SETTINGS = { ...DEFAULT_IMAGE_SETTINGS, max_size_mb: COVER_MAX_MB }

/** The picture behind the heading of the catalogue, shown as its visitors will see it. */
export function CoverCard({ company }: { company: CompanyRecord }) {
  // Lets the visible button open the file input.
  const picker = useRef<HTMLInputElement>(null)
  const [problem, setProblem] = useState<string>()
  const [isWorking, run] = useRunning()
  // Also decides the wording of the upload button and whether there is anything to remove.
  const cover = resolveImageSrc(company.catalog_cover_image_url)

  // `explain` differs by the work: an upload has its own texts for pictures that are too heavy, a
  // removal doesn't.
  const change = (work: () => Promise<unknown>, explain: (failure: unknown) => string) =>
    run(async () => {
      setProblem(undefined)
      // The failure is caught inside the running work, so it ends as a message and not as a
      // rejected promise.
      await work().catch((failure) => setProblem(explain(failure)))
    })

  const handleCoverChange = (file: File) => {
    // Checks the file as it was picked, before any widening, so a refused one costs neither
    // drawing nor upload.
    const refusal = validateProductImageFile(file, COVER_IMAGE_SETTINGS)
    if (refusal) return setProblem(refusal.message)
    // The async wrapper puts the fitting and the upload into one promise, so the veil covers both
    // and a failure in either is explained.
    void change(async () => uploadCatalogCover(await fitCoverImage(file)), extractCoverError)
  }

  return (
    <SettingsCard
      icon={ImageIcon}
      eyebrow="Personalización"
      title="Portada del catálogo"
      description="Una imagen de fondo para la cabecera de tu catálogo. Si no subes ninguna, se usa el diseño por defecto."
    >
      <figure className="catalogue-cover" aria-busy={isWorking}>
        <ProductImage
          url={cover}
          alt="Portada del catálogo"
          fallback={
            <span className="quiet grid justify-items-center gap-2">
              <ImageIcon aria-hidden /> Sin portada · se usa el diseño por defecto
            </span>
          }
        />
        <figcaption>
          <small>Catálogo</small>
          {company.name || "Tu negocio"}
        </figcaption>
        {isWorking && (
          <div className="veil">
            <Spinner label="Guardando la portada" />
          </div>
        )}
      </figure>
      {problem && <Alert variant="destructive">{problem}</Alert>}
      <div className="flex flex-wrap items-center gap-2">
        <FilePicker ref={picker} accept={IMAGE_ACCEPT_ATTRIBUTE} onPick={handleCoverChange} />
        <Button
          variant="outline"
          disabled={isWorking}
          onClick={() => {
            // The old message goes as soon as the user tries again, even if no file is then
            // picked.
            setProblem(undefined)
            picker.current?.click()
          }}
        >
          <Upload aria-hidden />
          {cover ? "Cambiar portada" : "Subir portada"}
        </Button>
        {cover && (
          <Button
            variant="ghost"
            className="rose"
            disabled={isWorking}
            onClick={() => change(removeCatalogCover, extractError)}
          >
            <Trash2 aria-hidden />
            Quitar
          </Button>
        )}
      </div>
      <p className="quiet text-sm">
        JPG, PNG o WebP · Peso máximo <strong>{COVER_MAX_MB} MB</strong> · Ideal horizontal (p. ej. 1600×600).
        Se ajusta automáticamente para verse completa.
      </p>
    </SettingsCard>
  )
}
