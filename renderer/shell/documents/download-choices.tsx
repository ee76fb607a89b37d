/*
 * Offers a receipt as a PNG or a PDF, one button to a format. A press runs through the host's
 * `running` pair, makes the file, hands it to the downloads and then calls `onDone`. A failure
 * ends in an alert with the words of its format, and `onDone` is not reached.
 */
import { FileText, ImageDown } from "lucide-react"
import { type RefObject, useState } from "react"
import { downloadFile } from "../download-file.ts"
import { alertFailure } from "../forms/alert-failure.ts"
import type { useRunning } from "../forms/use-running.ts"
import { receiptImage } from "./hidden-receipt.tsx"
import { ShareChoice } from "./share-choice.tsx"

const FORMATS = {
  png: {
    icon: ImageDown,
    name: "Descargar como imagen",
    detail: "Archivo PNG listo para enviar por mensajería.",
    failure: "Error al generar la imagen",
  },
  pdf: {
    icon: FileText,
    name: "Descargar como PDF",
    detail: "Documento PDF con texto seleccionable.",
    failure: "Error al generar el PDF",
  },
}
export type ReceiptFormat = keyof typeof FORMATS

/** A receipt as a picture of its hidden copy and as a document, for people to pass on. */
export function DownloadChoices({
  receipt,
  makePdf,
  fileNameOf,
  running: [isExporting, runExport],
  onDone,
}: {
  receipt: RefObject<HTMLElement | null>
  makePdf: () => Promise<Blob>
  fileNameOf: (extension: ReceiptFormat) => string
  /** The host's: while a file is made its dialog stays open. */
  running: ReturnType<typeof useRunning>
  onDone: () => void
}) {
  // The format pressed last. Both buttons share `isExporting`, so this tells which of them shows
  // itself as busy; it is never reset, since it counts only while an export runs.
  const [chosen, setChosen] = useState<ReceiptFormat>()

  const download = (format: ReceiptFormat) =>
    runExport(async () => {
      setChosen(format)
      try {
        const file = format === "png" ? await receiptImage(receipt.current) : await makePdf()
        // There is no picture when the hidden copy isn't mounted. Throwing sends that case to the
        // same alert as the other failures, instead of downloading nothing in silence.
        if (!file) throw new Error("No se pudo generar la imagen")
        downloadFile(file, fileNameOf(format))
        onDone()
      } catch (failure) {
        await alertFailure(failure, FORMATS[format].failure)
      }
    })

  return (["png", "pdf"] as const).map((format) => {
    const { icon, name, detail } = FORMATS[format]
    return (
      <ShareChoice
        key={format}
        icon={icon}
        name={name}
        detail={detail}
        disabled={isExporting}
        busy={isExporting && format === chosen}
        onChoose={() => download(format)}
      />
    )
  })
}
