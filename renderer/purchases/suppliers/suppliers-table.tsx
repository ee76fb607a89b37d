/*
 * Shows the filtered suppliers as a paged table and offers to edit, archive or buy from each.
 * Opening a row and the menu's "Editar" both go through the form store, which the dialog elsewhere
 * on the page listens to. Archiving first asks through the desktop bridge and then runs as a
 * mutation, and archiveSupplier itself has the list read again.
 */
import { useMutation } from "@tanstack/react-query"
import { Archive, Pencil, SearchX, ShoppingBag, Truck } from "lucide-react"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import type { SupplierView } from "../../../common/purchasing/suppliers.ts"
import { bridge } from "../../shell/bridge.ts"
import { toastFailure } from "../../shell/forms/alert-failure.ts"
import { Button } from "../../shell/kit/button.tsx"
import { InitialsAvatar } from "../../shell/kit/initials-avatar.tsx"
import { MenuItem } from "../../shell/kit/layers/floating-panel.tsx"
import { ContactCell } from "../../shell/kit/lists/contact-cell.tsx"
import { type DataColumn, DataTable } from "../../shell/kit/lists/data-table.tsx"
import { ReportEmptyState } from "../../shell/kit/lists/report-rows.tsx"
import { RowMenu } from "../../shell/kit/lists/row-menu.tsx"
import { TwoLines } from "../../shell/kit/lists/two-lines.tsx"
import { usePermissions } from "../../shell/profile/permissions.ts"
import type { useSupplierList } from "./supplier-list.ts"
import { archiveSupplier, useSupplierFormStore } from "./supplier-service.ts"

const SUPPLIERS_PAGE_SIZE = 25

/**
 * A dash stands for zero and for anything below it, so that the amounts that matter stand out.
 */
const Amount = ({ value, tone }: { value: number; tone: string }) =>
  value > 0 ? (
    <b className={`money font-semibold ${tone}`}>{formatCurrency(value)}</b>
  ) : (
    <span className="quiet">—</span>
  )

/**
 * Kept outside the component, so the table gets the same array on every draw.
 */
const COLUMNS: DataColumn<SupplierView>[] = [
  {
    id: "legal_name",
    header: "Proveedor",
    width: "fill",
    className: "min-w-48",
    // A number made of blanks counts as missing: " 900 " is shown as "NIT 900", "  " as "Sin NIT
    // registrado".
    cell: ({ legal_name, doc_number }) => (
      <div className="flex items-center gap-3">
        <InitialsAvatar name={legal_name} />
        <TwoLines
          className="font-semibold"
          main={legal_name}
          under={doc_number?.trim() ? `NIT ${doc_number.trim()}` : "Sin NIT registrado"}
        />
      </div>
    ),
    sortBy: ({ legal_name }) => legal_name,
  },
  {
    id: "broker",
    header: "Asesor",
    cell: ({ broker }) =>
      broker?.trim() ? (
        // On two lines: beside a long address and a large debt there is no room for one.
        <span className="line-clamp-2 w-max max-w-32" title={broker}>
          {broker.trim()}
        </span>
      ) : (
        <span className="quiet whitespace-nowrap">Sin asesor</span>
      ),
    // A missing adviser sorts as an empty text, so the comparison does not meet null.
    sortBy: ({ broker }) => broker ?? "",
  },
  {
    id: "phone",
    header: "Contacto",
    width: "hug",
    cell: ({ phone, email }) => <ContactCell className="max-w-48" phone={phone} email={email} />,
    // The cell shows phone and email, but the order goes by the phone alone.
    sortBy: ({ phone }) => phone ?? "",
  },
  {
    id: "accumulated_debt",
    header: "Deuda",
    align: "right",
    width: "hug",
    cell: ({ accumulated_debt }) => <Amount value={accumulated_debt} tone="is-due" />,
    // Sorts by the number and not by the text in the cell. This rests on readBalances in the
    // service: as texts, "1000" would come before "900".
    sortBy: ({ accumulated_debt }) => accumulated_debt,
  },
  {
    id: "credit_balance",
    header: "Saldo a favor",
    align: "right",
    width: "hug",
    cell: ({ credit_balance }) => <Amount value={credit_balance} tone="is-good" />,
    sortBy: ({ credit_balance }) => credit_balance,
  },
]

/**
 * Hands over the id and not the row, because the dialog reads the supplier anew. With getState the
 * store can be used outside a component and does not make the table redraw.
 */
const edit = ({ id }: SupplierView) => useSupplierFormStore.getState().openEdit(id)

export function SuppliersTable({
  list: { filtered, search, isFiltered, isLoading },
}: {
  list: ReturnType<typeof useSupplierList>
}) {
  // Decides whether "Comprar" is drawn at all; editing and archiving do not depend on it here.
  const { canAccessPurchase } = usePermissions()
  // One mutation serves the whole table, so while it is pending "Archivar" is disabled in every
  // row's menu.
  const archive = useMutation({
    mutationFn: archiveSupplier,
    onError: (failure) => toastFailure(failure, "No se pudo archivar el proveedor"),
  })
  const askToArchive = async ({ id, legal_name, accumulated_debt }: SupplierView) => {
    // Becomes false when nothing is owed, and filter(Boolean) then drops it, leaving two sentences
    // joined by a blank. With a debt of 5000 the question has a middle sentence starting "Le debes
    // $ 5.000".
    const debt =
      accumulated_debt > 0 &&
      `Le debes ${formatCurrency(accumulated_debt)}: seguirá en Compras, pero no en la deuda de esta página.`
    const question = [
      `${legal_name} dejará de aparecer en el listado.`,
      debt,
      "No se puede deshacer. ¿Deseas continuar?",
    ]
    // Nothing is sent unless the user agrees, and the text has already told them that there is no
    // way back.
    if (await bridge().dialog.confirm(question.filter(Boolean).join(" "), "¿Archivar proveedor?"))
      archive.mutate(id)
  }
  return (
    <DataTable
      columns={COLUMNS}
      rows={filtered}
      rowId={({ id }) => id}
      pageSize={SUPPLIERS_PAGE_SIZE}
      hasTwoLines
      question={search}
      isLoading={isLoading}
      empty={<NoRows isFiltered={isFiltered} />}
      onOpen={edit}
      actions={(supplier) => (
        <>
          {canAccessPurchase && (
            <Button
              variant="outline"
              size="sm"
              aria-label={`Comprar a ${supplier.legal_name}`}
              onClick={() => bridge().purchase.openWindow(supplier.id)}
            >
              <ShoppingBag aria-hidden />
              Comprar
            </Button>
          )}
          <RowMenu label={`Acciones de ${supplier.legal_name}`}>
            <MenuItem icon={Pencil} label="Editar" onClick={() => edit(supplier)} />
            <MenuItem
              icon={Archive}
              label="Archivar"
              tone="rose"
              disabled={archive.isPending}
              onClick={() => askToArchive(supplier)}
            />
          </RowMenu>
        </>
      )}
    />
  )
}

/**
 * Tells a search without matches from a business without suppliers, as the advice differs: change
 * the search, or create the first one.
 */
const NoRows = ({ isFiltered }: { isFiltered: boolean }) =>
  isFiltered ? (
    <ReportEmptyState
      icon={SearchX}
      title="Ningún proveedor coincide"
      hint="Prueba con otra razón social, asesor, NIT o teléfono."
    />
  ) : (
    <ReportEmptyState
      icon={Truck}
      title="Aún no tienes proveedores"
      hint='Crea tu primer proveedor con el botón "Nuevo proveedor".'
    />
  )
