/*
 * Shows the kit's overlays on fixed sample data: stacked dialogs, a side sheet, a popover, a row
 * menu, toasts, a confirmation, tooltips and an export modal. Layers draws the panel and mounts
 * NestedDialog and RecordMenu; the same menu also sits inside the outer dialog, so a menu can be
 * tried on top of a dialog. The customer rows and the column list go only to the export hook,
 * whose result is split between a button and the modal. State is local to the components, and
 * confirming the archive question changes just a text on the panel.
 */
import { Archive, Copy, History, Pencil } from "lucide-react"
import { useState } from "react"
import { type OfferedColumn, useTableExport } from "../shell/export/use-table-export.ts"
import { Button } from "../shell/kit/button.tsx"
import { Combobox } from "../shell/kit/fields/combobox.tsx"
import { DayField } from "../shell/kit/fields/day-input.tsx"
import { Field } from "../shell/kit/fields/field.tsx"
import { Input } from "../shell/kit/fields/input.tsx"
import { useAlerts } from "../shell/kit/layers/alerts.tsx"
import {
  Dialog,
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
  DialogTrigger,
} from "../shell/kit/layers/dialog.tsx"
import { ExportFieldsModal } from "../shell/kit/layers/export-fields-modal.tsx"
import { MenuItem, MenuSeparator } from "../shell/kit/layers/floating-panel.tsx"
import { Popover, PopoverContent, PopoverTrigger } from "../shell/kit/layers/popover.tsx"
import { SheetContent } from "../shell/kit/layers/sheet.tsx"
import { Tooltip } from "../shell/kit/layers/tooltip.tsx"
import { RowMenu } from "../shell/kit/lists/row-menu.tsx"
import { Row, Specimen } from "./specimen.tsx"

/**
 * Rows are derived from their index, so each render shows the same data. Index 4 gives "Iván Muñoz
 * 5", a null phone, a balance of 55000 and minute 04. The phone is null whenever the index divides
 * by 4, which puts 15 empty cells among the 60 rows. The index is also the minute of created_at,
 * so a length above 60 would yield invalid times such as 19:60.
 */
const CUSTOMERS = Array.from({ length: 60 }, (_, index) => ({
  name: `${["Marta Gil", "Iván Muñoz", "Distribuidora La Peña del Ñandú S.A.S."][index % 3]} ${index + 1}`,
  phone: index % 4 ? `+57 300 555 ${1000 + index}` : null,
  balance: index * 13_750,
  created_at: `2025-03-05T19:${String(index).padStart(2, "0")}:00Z`,
}))

/**
 * The row type is taken from CUSTOMERS, so renaming a field there breaks the matching getter at
 * compile time. The phone getter passes null through and leaves the empty cell to the export.
 */
const EXPORT_COLUMNS: OfferedColumn<(typeof CUSTOMERS)[number]>[] = [
  { key: "name", label: "Nombre", section: "General", width: 36, get: (row) => row.name },
  { key: "phone", label: "Teléfono", section: "General", width: 20, get: (row) => row.phone },
  {
    key: "balance",
    label: "Saldo",
    section: "Finanzas",
    width: 16,
    format: "currency",
    align: "right",
    // Returns the bare number, for instance 13750 for the second row; the currency format is
    // declared beside it and not applied here.
    get: (row) => row.balance,
  },
  {
    key: "created_at",
    label: "Registrado",
    section: "Auditoría",
    width: 24,
    format: "datetime",
    defaultSelected: false,
    // Hands over the ISO string in UTC as it is. This is the one column that sets defaultSelected
    // to false.
    get: (row) => row.created_at,
  },
]

/**
 * Holds no state and its handlers do nothing, so it can be mounted in several places at once
 * without the copies affecting each other.
 */
const RecordMenu = () => (
  <RowMenu label="Opciones">
    <MenuItem icon={Pencil} label="Editar" onClick={() => {}} />
    <MenuItem icon={History} label="Historial" onClick={() => {}} />
    <MenuItem icon={Copy} label="Duplicar" onClick={() => {}} />
    <MenuSeparator />
    <MenuItem icon={Archive} label="Archivar" tone="rose" onClick={() => {}} />
  </RowMenu>
)

/**
 * The second Dialog is placed inside the first one's content, so the archive question opens while
 * the edit form is still up. Its two DialogClose buttons belong to that inner Dialog, and the
 * outer footer has its own.
 */
function NestedDialog() {
  // Keeps the option's value, not its label: picking "Lácteos" stores "2", and null means no
  // choice. It lives above the Dialog, so a choice outlasts closing and reopening the dialog while
  // this component stays mounted.
  const [category, setCategory] = useState<string | null>(null)
  return (
    <Dialog>
      <DialogTrigger asChild>
        <Button variant="outline">Diálogo</Button>
      </DialogTrigger>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Editar producto</DialogTitle>
          <DialogDescription>Los cambios se ven de inmediato en el punto de venta.</DialogDescription>
        </DialogHeader>
        <Field label="Nombre">
          <Input placeholder="Nombre del producto" />
        </Field>
        <Field label="Categoría">
          <Combobox
            options={[
              { value: "1", label: "Despensa" },
              { value: "2", label: "Lácteos" },
            ]}
            value={category}
            onChange={setCategory}
          />
        </Field>
        <Row>
          <RecordMenu />
          <Dialog>
            <DialogTrigger asChild>
              <Button variant="ghost">Archivar…</Button>
            </DialogTrigger>
            <DialogContent>
              <DialogHeader>
                <DialogTitle>Archivar producto</DialogTitle>
                <DialogDescription>
                  Dejará de aparecer en el punto de venta. Sus ventas se conservan.
                </DialogDescription>
              </DialogHeader>
              <DialogFooter>
                <DialogClose asChild>
                  <Button variant="outline">Cancelar</Button>
                </DialogClose>
                <DialogClose asChild>
                  <Button variant="destructive">Archivar</Button>
                </DialogClose>
              </DialogFooter>
            </DialogContent>
          </Dialog>
        </Row>
        <DialogFooter>
          <DialogClose asChild>
            <Button variant="outline">Cancelar</Button>
          </DialogClose>
          <Button>Guardar</Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}

export function Layers() {
  const { toast, swal } = useAlerts()
  // The returned open function goes to the "Exportar" button and the modal props are spread into
  // ExportFieldsModal at the end of the panel. Both must come from this same call, or the button
  // would not drive the modal shown.
  const customersExport = useTableExport({
    title: "Clientes",
    subtitle: "Todos los clientes activos",
    rows: CUSTOMERS,
    columns: EXPORT_COLUMNS,
  })
  const [answer, setAnswer] = useState("")
  const [since, setSince] = useState("")
  const ask = async () => {
    // Waits until the question is settled and reads only isConfirmed, so any result without
    // confirmation counts as no change.
    const { isConfirmed } = await swal.fire({
      icon: "warning",
      title: "¿Archivar cliente?",
      text: "Dejará de aparecer en el punto de venta. Sus ventas se conservan.",
      confirmText: "Archivar",
      cancelText: "Cancelar",
      destructive: true,
    })
    setAnswer(isConfirmed ? "Archivado" : "Sin cambios")
  }
  // The side panel reuses the Dialog root and trigger and swaps only the content for SheetContent.
  // The status span is rendered even before an answer exists, because screen readers announce
  // changes to a live region that is already on the page. One tooltip wraps a disabled button,
  // which cannot take focus, so it covers a different case from the enabled one.
  return (
    <Specimen title="Capas">
      <Row>
        <NestedDialog />
        <Dialog>
          <DialogTrigger asChild>
            <Button variant="outline">Panel lateral</Button>
          </DialogTrigger>
          <SheetContent>
            <DialogHeader className="p-6">
              <DialogTitle>Notificaciones</DialogTitle>
              <DialogDescription>Nada por revisar.</DialogDescription>
            </DialogHeader>
          </SheetContent>
        </Dialog>
        <Popover>
          <PopoverTrigger asChild>
            <Button variant="outline">Filtros</Button>
          </PopoverTrigger>
          <PopoverContent align="start" className="grid w-64 gap-3 p-4">
            <Field label="Desde">
              <DayField value={since} onDayChange={setSince} />
            </Field>
            <Button size="sm">Aplicar</Button>
          </PopoverContent>
        </Popover>
        <RecordMenu />
      </Row>
      <Row>
        <Button
          variant="outline"
          onClick={() => toast.fire({ icon: "success", title: "Producto guardado." })}
        >
          Aviso
        </Button>
        <Button
          variant="outline"
          onClick={() => toast.fire({ icon: "error", title: "No se pudo guardar el producto." })}
        >
          Error
        </Button>
        <Button variant="outline" onClick={ask}>
          Pregunta
        </Button>
        <Button variant="outline" onClick={customersExport.open}>
          Exportar
        </Button>
        <span role="status">{answer}</span>
      </Row>
      <Row>
        <Tooltip label="Ingresar compra" shortcut="F2">
          <Button variant="ghost">Con ayuda</Button>
        </Tooltip>
        <Tooltip label="Elige primero un proveedor">
          <Button disabled>Bloqueado</Button>
        </Tooltip>
      </Row>
      <ExportFieldsModal {...customersExport.modal} description="según los filtros actuales" allowCsv />
    </Specimen>
  )
}
