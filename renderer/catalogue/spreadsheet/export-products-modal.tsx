/*
 * Lets the user choose columns, price slots and a file format for the products it is given, then
 * hands the choice to the parent through onSubmit. The selection is the template's until the first
 * change; from then on it is held in state, and each control replaces it with a changed copy. The
 * sets inside it are never modified in place.
 */
import { FileSpreadsheet, Table2 } from "lucide-react"
import { useState } from "react"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { formatNumber } from "../../../common/formats/numbers.ts"
import type { SheetFormat } from "../../shell/export/sheet-file.ts"
import { CheckChoice, Choices } from "../../shell/kit/fields/choices.tsx"
import { Dialog, DialogContent } from "../../shell/kit/layers/dialog.tsx"
import { ExportForm } from "../../shell/kit/layers/export-form.tsx"
import {
  ADDITIONAL_FIELD_OPTIONS,
  type ExportSelection,
  type FieldOption,
  priceSlotsOf,
  TEMPLATE_FIELD_OPTIONS,
  templateSelection,
} from "./product-sheet.ts"

const FORMATS = [
  { format: "xlsx", icon: FileSpreadsheet, name: "Excel (.xlsx)", use: "Conserva formato" },
  { format: "csv", icon: Table2, name: "CSV (.csv)", use: "Texto plano" },
] as const

/**
 * Adds the member if the set lacks it and removes it if present: toggling b turns {a, b} into {a},
 * and toggling it again brings it back. The result is a new set, so React sees a change and the
 * earlier state stays intact.
 */
const toggled = <Member,>(set: ReadonlySet<Member>, member: Member) =>
  set.symmetricDifference(new Set([member]))

/** Shown while it is mounted, so that every opening starts from the template's columns. */
export function ExportProductsModal({
  products,
  isExporting,
  onSubmit,
  onClose,
}: {
  products: readonly NormalizedProduct[]
  isExporting: boolean
  onSubmit: (selection: ExportSelection, format: SheetFormat) => void
  onClose: () => void
}) {
  // Undefined until the first change, so the template's defaults go on following the products as
  // they arrive. After a change the chosen price slots no longer follow them; Restaurar plantilla
  // computes the selection again from the current list.
  const [chosen, setSelection] = useState<ExportSelection>()
  // The list may still be on its way, and with it the number of its prices.
  const selection = chosen ?? templateSelection(products)
  // Exporting needs at least one product and at least one field or price slot. The breakdown alone
  // is not enough, since it only adds to the price columns.
  const { fields, priceSlots, priceBreakdown } = selection
  // Starts from the selection on show, so the first change also fixes the defaults it does not
  // touch.
  const change = (changes: Partial<ExportSelection>) => setSelection({ ...selection, ...changes })
  // Slots count from 0 but are labelled from 1: slot 0 is Precio 1.
  const slots = priceSlotsOf(products)

  // Serves the template's columns and the additional ones alike, as both kinds of key sit in the
  // same fields set.
  const fieldChoice = ({ key, label }: FieldOption) => (
    <CheckChoice
      key={key}
      checked={fields.has(key)}
      onChange={() => change({ fields: toggled(fields, key) })}
    >
      {label}
    </CheckChoice>
  )

  return (
    <Dialog open onOpenChange={onClose}>
      <DialogContent className="w-[740px]">
        <ExportForm
          title="Exportar productos"
          note={
            <>
              <b>{formatNumber(products.length)}</b> {products.length === 1 ? "producto" : "productos"} · el
              archivo conserva el formato de la <b>plantilla</b> para volver a importarlo.
            </>
          }
          formatLegend="Formato"
          formats={FORMATS}
          canExport={products.length > 0 && fields.size + priceSlots.size > 0}
          isSubmitting={isExporting}
          onSubmit={(format) => onSubmit(selection, format)}
          onClose={onClose}
        >
          <Choices
            legend="Columnas de la plantilla"
            className="grid-cols-4"
            picks={{ "Restaurar plantilla": () => setSelection(templateSelection(products)) }}
          >
            {TEMPLATE_FIELD_OPTIONS.map(fieldChoice)}
          </Choices>
          {slots.length === 0 ? (
            <Choices legend="Precios de venta">
              <p className="col-span-full text-muted-foreground text-sm">
                Ningún producto del listado tiene precios registrados.
              </p>
            </Choices>
          ) : (
            <Choices
              legend="Precios de venta"
              className="grid-cols-4"
              picks={{
                Todos: () => change({ priceSlots: new Set(slots) }),
                // Clears the slots but leaves priceBreakdown as it was.
                Ninguno: () => change({ priceSlots: new Set() }),
              }}
            >
              {slots.map((slot) => (
                <CheckChoice
                  key={slot}
                  checked={priceSlots.has(slot)}
                  onChange={() => change({ priceSlots: toggled(priceSlots, slot) })}
                >
                  Precio {slot + 1}
                </CheckChoice>
              ))}
              <CheckChoice
                className="col-span-full"
                checked={priceBreakdown}
                onChange={(on) => change({ priceBreakdown: on })}
              >
                <span>
                  Añadir <b>Ganancia</b> y <b>Margen&nbsp;(%)</b> por cada precio{" "}
                  <span className="text-muted-foreground">(extra)</span>
                </span>
              </CheckChoice>
            </Choices>
          )}
          <Choices
            legend="Columnas adicionales (opcionales)"
            className="[&_label]:not-has-checked:text-muted-foreground"
          >
            {ADDITIONAL_FIELD_OPTIONS.map(fieldChoice)}
          </Choices>
        </ExportForm>
      </DialogContent>
    </Dialog>
  )
}
