/*
 * Previews the rows of an import as a table, with the action for each row and the errors in the
 * cells they concern. A virtualizer picks the rows to draw from the scroll position, and a filler
 * row above and another below take up the space of the rest, so the scroll bar behaves as if all
 * were there. Drawn rows report their real height back, because an error message can make a row
 * taller than the estimate.
 */
import { useVirtualizer } from "@tanstack/react-virtual"
import { useEffect, useRef } from "react"
import { formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import { Badge } from "../../shell/kit/badge.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import type { ProductImportRow } from "./import-rows.ts"
import type { ValidatedImportRow } from "./row-validation.ts"
import { type ImportKey, PRICE_KEYS } from "./template.ts"

interface Column {
  key: ImportKey
  label: string
  /** In pixels; fixed, or the columns would jump as rows scroll in. */
  width: number
  type?: "number" | "currency"
}

const COLUMNS: Column[] = [
  { key: "name", label: "Nombre", width: 200 },
  { key: "sku_code", label: "SKU", width: 110 },
  { key: "bar_code", label: "Código de barras", width: 140 },
  { key: "base", label: "Base", width: 140 },
  { key: "packaging", label: "Empaque", width: 140 },
  { key: "stock", label: "Stock", width: 100, type: "number" },
  { key: "cost", label: "Costo", width: 140, type: "currency" },
  ...PRICE_KEYS.map(
    (key, slot): Column => ({ key, label: `Precio ${slot + 1}`, width: 140, type: "currency" }),
  ),
  { key: "category", label: "Categoría", width: 130 },
  { key: "show_in_pos", label: "En POS", width: 70 },
  { key: "is_purchasable", label: "Comprable", width: 90 },
  { key: "description", label: "Descripción", width: 200 },
]

const ROW_HEIGHT = 40
/**
 * Must agree with the height at which the header is drawn, since the virtualizer places the first
 * row this far down.
 */
const HEAD_HEIGHT = 36

/** A number that could not be read shows as it was written. */
function formatCellValue(value: ProductImportRow[ImportKey], type: Column["type"]): string {
  if (typeof value === "boolean") return value ? "Sí" : "No"
  // Numbers are dealt with before the fallback below, so a stock of 0 shows as a number and not as
  // a dash.
  if (typeof value === "number") return type === "currency" ? formatCurrency(value) : formatNumber(value, 4)
  return value || "—"
}

function PreviewCell({ row, column: { key, type } }: { row: ValidatedImportRow; column: Column }) {
  const text = formatCellValue(row.data[key], type)
  // With several errors on one field the last one is shown, both under the value and in the
  // tooltip, where it replaces the text.
  const error = row.errors.findLast(({ field }) => field === key)?.message
  return (
    <td
      title={error ?? text}
      className={joinClasses(type && "text-right", error && "is-bad bg-destructive/8 py-2")}
    >
      <div
        className={joinClasses("truncate", error ? "font-semibold" : text === "—" && "text-muted-foreground")}
      >
        {text}
      </div>
      {error && <small className="block text-2xs">{error}</small>}
    </td>
  )
}

/** Draws only the rows in view, and opens on the first one that is wrong. */
export function ImportPreviewTable({ rows }: { rows: readonly ValidatedImportRow[] }) {
  const box = useRef<HTMLElement>(null)
  const virtualizer = useVirtualizer({
    count: rows.length,
    getScrollElement: () => box.current,
    // A first guess for rows not yet drawn; measureElement replaces it with the real height,
    // matching the element to its row by data-index.
    estimateSize: () => ROW_HEIGHT,
    scrollMargin: HEAD_HEIGHT,
    scrollPaddingStart: HEAD_HEIGHT,
    overscan: 8,
  })
  useEffect(() => {
    // With the box focused, the arrow keys scroll it without a click first.
    box.current?.focus()
    const firstWrong = rows.findIndex((row) => !row.isValid)
    // findIndex gives -1 when every row is valid, and a wrong row at 0 is already in view at the
    // top.
    if (firstWrong > 0) virtualizer.scrollToIndex(firstWrong, { align: "center" })
  }, [rows, virtualizer])

  const shown = virtualizer.getVirtualItems()
  // Item positions include the header's 36 px, so it is taken off here and added to the total in
  // the next line. With 100 rows of 40 px and indexes 10 to 29 drawn, above is 436 - 36 = 400 and
  // below is 4,000 + 36 - 1,236 = 2,800; with the 800 drawn that makes 4,000.
  const above = (shown[0]?.start ?? HEAD_HEIGHT) - HEAD_HEIGHT
  const below = virtualizer.getTotalSize() + HEAD_HEIGHT - (shown.at(-1)?.end ?? HEAD_HEIGHT)
  return (
    <section
      ref={box}
      aria-label="Filas del archivo"
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys must be able to scroll it
      tabIndex={0}
      className="max-h-100 min-h-0 overflow-auto rounded-lg border border-border bg-card"
    >
      <table
        className="grid-table table-fixed"
        aria-label="Filas del archivo"
        aria-rowcount={rows.length + 1}
      >
        <thead className="sticky top-0 z-10">
          <tr>
            <th className="w-15 text-right">#</th>
            <th className="w-25">Acción</th>
            {COLUMNS.map(({ key, label, width, type }) => (
              <th key={key} className={type && "text-right"} style={{ width }}>
                {label}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          <tr style={{ height: above }} />
          {shown.map(({ index }) => {
            // The virtualizer counts rows.length items, so the row exists. aria-rowindex starts at
            // 1 and includes the header, hence the + 2 below: the first data row reads 1 on screen
            // and is row 2 for assistive technology.
            const row = rows[index]!
            return (
              <tr
                key={index}
                ref={virtualizer.measureElement}
                data-index={index}
                aria-rowindex={index + 2}
                className={row.isValid ? undefined : "bg-destructive/4"}
              >
                <td
                  className={joinClasses(
                    "text-right",
                    row.isValid ? "text-muted-foreground" : "is-bad font-semibold",
                  )}
                >
                  {index + 1}
                </td>
                <td>
                  {row.action === "create" ? (
                    <Badge tone="good">Crear</Badge>
                  ) : (
                    <Badge tone="due">Actualizar</Badge>
                  )}
                </td>
                {COLUMNS.map((column) => (
                  <PreviewCell key={column.key} row={row} column={column} />
                ))}
              </tr>
            )
          })}
          <tr style={{ height: below }} />
        </tbody>
      </table>
    </section>
  )
}
