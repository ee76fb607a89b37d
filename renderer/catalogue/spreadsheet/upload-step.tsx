import { Download, Upload } from "lucide-react"
import { useRef, useState } from "react"
import { downloadSheet } from "../../shell/export/table-export.ts"
import { failureAlert } from "../../shell/forms/alert-failure.ts"
import { useRunning } from "../../shell/forms/use-running.ts"
import { Button } from "../../shell/kit/button.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { FilePicker } from "../../shell/kit/fields/file-picker.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { Spinner } from "../../shell/kit/spinner.tsx"
import { ACCEPTED_EXTENSIONS } from "./read-file.ts"
import { TEMPLATE } from "./template.ts"

const generateTemplate = () =>
  downloadSheet(TEMPLATE, "xlsx", "Plantilla carga de inventario").catch(
    failureAlert("Error desconocido al exportar.", "Error al exportar"),
  )

export function UploadStep({
  processing,
  onFile,
}: {
  /** The name of the file that is being read. */
  processing: string | undefined
  onFile: (file: File) => void
}) {
  const picker = useRef<HTMLInputElement>(null)
  const [isOver, setOver] = useState(false)
  const [, run] = useRunning()
  const isProcessing = processing !== undefined
  const take = (file: File | undefined) => {
    if (file && !isProcessing) onFile(file)
  }

  return (
    <>
      <FilePicker ref={picker} accept={ACCEPTED_EXTENSIONS.join()} onPick={take} />
      <button
        type="button"
        aria-disabled={isProcessing}
        className={joinClasses(
          "flex h-44 cursor-pointer flex-col items-center justify-center gap-1 rounded-lg border-2 border-dashed px-6 transition-colors",
          isOver && !isProcessing ? "border-primary bg-primary/8" : "border-input hover:bg-accent/60",
        )}
        onClick={() => isProcessing || picker.current?.click()}
        onDragOver={(event) => {
          event.preventDefault()
          setOver(true)
        }}
        onDragLeave={() => setOver(false)}
        onDrop={(event) => {
          event.preventDefault()
          setOver(false)
          take(event.dataTransfer.files[0])
        }}
      >
        <span className="mb-2 grid size-11 place-items-center rounded-full bg-primary/10 text-primary">
          {isProcessing ? <Spinner /> : <Upload className="size-5" aria-hidden />}
        </span>
        <span className="font-medium">
          {isProcessing ? (
            "Procesando archivo..."
          ) : (
            <>
              Arrastra tu archivo aquí o <span className="text-primary underline">selecciona uno</span>
            </>
          )}
        </span>
        <Cut
          className="max-w-full text-muted-foreground text-xs"
          text={processing ?? `Formatos aceptados: ${ACCEPTED_EXTENSIONS.join(", ")}`}
        />
      </button>
      <div className="flex items-center justify-between gap-4 rounded-lg bg-muted px-4 py-3">
        <div>
          <strong className="block font-semibold">Plantilla de importación</strong>
          <span className="text-muted-foreground text-xs">Descarga la plantilla con el formato correcto</span>
        </div>
        <Button variant="outline" onClick={() => run(generateTemplate)}>
          <Download aria-hidden />
          Descargar
        </Button>
      </div>
    </>
  )
}
