import { ArrowLeft } from "lucide-react"
import { useMemo } from "react"
import { formatCount } from "../../../common/formats/numbers.ts"
import { Alert, AlertDescription, AlertTitle } from "../../shell/kit/alert.tsx"
import { Badge } from "../../shell/kit/badge.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { ProgressBar } from "../../shell/kit/figures/progress-bar.tsx"
import { DialogFooter } from "../../shell/kit/layers/dialog.tsx"
import { ImportPreviewTable } from "./import-preview-table.tsx"
import type { ImportPreview } from "./import-worker.ts"
import { countRows } from "./use-import-products.ts"

export function PreviewStep({
  preview: { fileName, rows },
  isSubmitting,
  processed,
  onBack,
  onCancel,
  onSubmit,
}: {
  preview: ImportPreview
  /** True as soon as the person is asked to confirm. */
  isSubmitting: boolean
  /** While sending, the items that the server has answered. */
  processed: number | undefined
  onBack: () => void
  onCancel: () => void
  onSubmit: () => void
}) {
  const { valid, invalid, toCreate, toUpdate } = useMemo(() => countRows(rows), [rows])
  return (
    <>
      <div className="flex flex-wrap items-center gap-2">
        <Badge tone="primary">{fileName}</Badge>
        <Badge>{formatCount(rows.length, "producto", "productos")}</Badge>
        {valid > 0 && <Badge tone="good">{formatCount(valid, "válido", "válidos")}</Badge>}
        {toCreate > 0 && <Badge tone="good">{toCreate} a crear</Badge>}
        {toUpdate > 0 && <Badge tone="due">{toUpdate} a actualizar</Badge>}
        {invalid > 0 && <Badge tone="bad">{formatCount(invalid, "con error", "con errores")}</Badge>}
      </div>
      {invalid > 0 && (
        <Alert variant="destructive">
          <AlertTitle>Se encontraron errores en el archivo</AlertTitle>
          <AlertDescription>
            Las celdas marcadas en rojo contienen datos inválidos. Corrige el archivo y vuelve a cargarlo.
          </AlertDescription>
        </Alert>
      )}
      <ImportPreviewTable rows={rows} />
      {processed !== undefined && (
        <div className="grid gap-2">
          <p className="flex justify-between text-sm">
            Importando productos...
            <span className="text-muted-foreground">
              {processed} / {rows.length}
            </span>
          </p>
          <ProgressBar value={processed / rows.length} ariaLabel="Avance de la importación" />
        </div>
      )}
      <DialogFooter>
        <Button variant="ghost" className="mr-auto" disabled={isSubmitting} onClick={onBack}>
          <ArrowLeft aria-hidden />
          Volver
        </Button>
        <Button variant="outline" disabled={isSubmitting} onClick={onCancel}>
          Cancelar
        </Button>
        <Button busy={isSubmitting} disabled={invalid > 0} onClick={onSubmit}>
          Importar {formatCount(valid, "producto", "productos")}
        </Button>
      </DialogFooter>
    </>
  )
}
