import type { ComponentProps } from "react"
import { formatInMachineZone } from "../../../common/formats/date-time.ts"
import type { ExportField, ExportFieldsModal } from "../kit/layers/export-fields-modal.tsx"
import { useProfile } from "../profile/profile.ts"
import type { ExportColumn } from "./export-payload.ts"
import { exportTo } from "./table-export.ts"
import { useExportDialog } from "./use-export-dialog.ts"

/** A column as a screen offers it. */
export type OfferedColumn<Row> = ExportColumn<Row> & ExportField

/** For lists whose columns mostly show a field of the row as it is. */
export const columnsFor =
  <Row>() =>
  (
    key: keyof Row & string,
    label: string,
    width: number,
    rest: Partial<OfferedColumn<Row>> = {},
  ): OfferedColumn<Row> => ({ key, label, width, section: "General", get: (row) => row[key], ...rest })

export const FINANCE = { section: "Finanzas", align: "right" } as const
export const AUDIT = { section: "Auditoría", defaultSelected: false }

interface TableExport<Row> {
  /** "Clientes"; in lower case it also begins the file's name. */
  title: string
  /** Which rows these are, under the title of a PDF. */
  subtitle?: string
  rows: readonly Row[]
  columns: readonly OfferedColumn<Row>[]
  /** Which rows these are, in the dialog. */
  description?: string
  failureText?: string
}

/** The export of a list screen: `open` for its button, `modal` for its `ExportFieldsModal`. */
export function useTableExport<Row>({
  title,
  subtitle,
  rows,
  columns,
  description,
  failureText = `Error al exportar ${title.toLowerCase()}`,
}: TableExport<Row>) {
  const dialog = useExportDialog(failureText)
  const company = useProfile((profile) => profile.companyProfile?.primary)

  const modal: ComponentProps<typeof ExportFieldsModal> = {
    title: `Exportar ${title}`,
    description,
    isOpen: dialog.isOpen,
    isSubmitting: dialog.isExporting,
    recordCount: rows.length,
    fields: columns,
    onClose: dialog.close,
    onSubmit: ({ format, selectedKeys }) =>
      dialog.run(() =>
        exportTo(format, {
          title,
          subtitle,
          rows,
          columns: columns.filter((column) => selectedKeys.includes(column.key)),
          fileName: `${title.toLowerCase()}_${formatInMachineZone(new Date(), "YYYYMMDD_HHmm")}`,
          company,
          orientation: "landscape",
        }),
      ),
  }
  return { open: dialog.open, modal }
}
