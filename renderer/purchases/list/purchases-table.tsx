/*
 * Describes the purchases table: its columns, how each one is shown and sorted, the menu of a row
 * and what appears when there are no rows. Every column is a constant that gives a cell and a sort
 * key, and the app's mode chooses between two lists of them, as due dates are shown only in cloud
 * mode. Selection, opening and payment history are passed up to the page, while editing goes
 * straight to a window through the bridge. The component keeps no state of its own.
 */
import { CircleCheck, Eye, HandCoins, History, Pencil, SearchX, ShoppingBag, Undo2 } from "lucide-react"
import { formatInMachineZone } from "../../../common/formats/date-time.ts"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import { formatDueShort, getPaymentDueStatus } from "../../../common/purchasing/payment-due.ts"
import type { PurchaseView } from "../../../common/purchasing/purchases.ts"
import { bridge } from "../../shell/bridge.ts"
import { Badge } from "../../shell/kit/badge.tsx"
import { InitialsAvatar } from "../../shell/kit/initials-avatar.tsx"
import { MenuItem } from "../../shell/kit/layers/floating-panel.tsx"
import { type DataColumn, DataTable } from "../../shell/kit/lists/data-table.tsx"
import { ReportEmptyState } from "../../shell/kit/lists/report-rows.tsx"
import { RowMenu } from "../../shell/kit/lists/row-menu.tsx"
import { TwoLines } from "../../shell/kit/lists/two-lines.tsx"
import { useIsCloudMode } from "../../shell/profile/app-mode.ts"
import { PaymentDueBadge } from "../payment-term/payment-due-badge.tsx"
import { purchaseBalance, tableBalanceOf } from "../purchase-balances.ts"

const PURCHASES_PAGE_SIZE = 25

/**
 * Any status other than "RECEIVED" reads as pending. The column also sorts by this text, so its
 * order is that of the Spanish words.
 */
const statusText = ({ status }: PurchaseView) => (status === "RECEIVED" ? "Recibido" : "Pendiente")

const PURCHASE: DataColumn<PurchaseView> = {
  id: "purchase",
  header: "Compra",
  width: "hug",
  // The second line shows when the purchase was registered, and the column sorts by that moment
  // and not by the number above it. An unreadable date sorts as 0, before all later ones.
  cell: ({ purchase_number, created_at }) => (
    <TwoLines
      className="font-semibold"
      main={purchase_number}
      under={formatInMachineZone(created_at, "D MMM YYYY · h:mm a")}
    />
  ),
  // Their numbers follow the same order.
  sortBy: ({ created_at }) => Date.parse(created_at) || 0,
}

/** By which the supplier names the purchase on the phone. */
const INVOICE: DataColumn<PurchaseView> = {
  id: "invoice_number",
  header: "Factura N°",
  width: "hug",
  // The invoice number and its date are both optional: a missing number shows a dash, and a
  // missing date leaves the second line without text.
  cell: ({ invoice_number, invoice_date }) => (
    <TwoLines
      className="max-w-36"
      main={invoice_number || "—"}
      under={invoice_date && formatInMachineZone(invoice_date, "D MMM YYYY")}
    />
  ),
  // Purchases without an invoice number share the empty key, so they stand together when sorted.
  sortBy: ({ invoice_number }) => invoice_number ?? "",
}

const SUPPLIER: DataColumn<PurchaseView> = {
  id: "supplier_name",
  header: "Proveedor",
  width: "fill",
  className: "min-w-48",
  cell: ({ supplier_name, created_by }) => (
    <div className="flex items-center gap-3">
      <InitialsAvatar name={supplier_name} />
      <TwoLines className="font-semibold" main={supplier_name} under={`Por ${created_by || "—"}`} />
    </div>
  ),
  sortBy: ({ supplier_name }) => supplier_name ?? "",
}

const TOTAL: DataColumn<PurchaseView> = {
  id: "total",
  header: "Total",
  align: "right",
  width: "hug",
  cell: ({ total, iva_total }) => (
    <TwoLines
      className="font-semibold"
      main={formatCurrency(total)}
      under={iva_total > 0 ? `IVA ${formatCurrency(iva_total)}` : "Sin IVA"}
    />
  ),
  // Sorts by the numeric value, so 900 comes before 1,000, which compared as text would be the
  // other way round. What isn't a number counts as 0.
  sortBy: ({ total }) => Number(total) || 0,
}

const BALANCE: DataColumn<PurchaseView> = {
  id: "balance",
  header: "Saldo",
  align: "right",
  width: "hug",
  // `BalanceCell` is declared further down, which works because this function runs only at render,
  // after the module has loaded. A purchase without `credit` passes undefined, and the default of
  // 0 makes that "Sin abonos".
  cell: (purchase) => <BalanceCell balance={tableBalanceOf(purchase)} paid={purchase.credit?.paid_amount} />,
  sortBy: tableBalanceOf,
}

/**
 * A balance of zero or less shows the "Pagada" badge. Above zero, the second line tells a debt
 * partly paid from one never touched: a balance of 300 with 200 paid reads as "Abonado" and the
 * 200.
 */
const BalanceCell = ({ balance, paid = 0 }: { balance: number; paid?: number }) =>
  balance > 0 ? (
    <TwoLines
      main={formatCurrency(balance)}
      className="is-bad font-semibold"
      under={paid > 0 ? `Abonado ${formatCurrency(paid)}` : "Sin abonos"}
    />
  ) : (
    <Badge tone="good">
      <CircleCheck aria-hidden />
      Pagada
    </Badge>
  )

const PAYMENT_DUE: DataColumn<PurchaseView> = {
  id: "payment_due",
  header: "Vence",
  width: "hug",
  cell: (purchase) => {
    // Takes the balance the "Saldo" column shows, so that both cells of a row judge the debt by
    // the same figure.
    const status = getPaymentDueStatus(purchase.payment_due_at, tableBalanceOf(purchase))
    // Without a due day there is no date to print, so the status label stands alone.
    if (!status.due_key) return <span className="quiet">{status.label}</span>
    return (
      <div className="grid justify-items-start gap-0.5">
        {formatDueShort(status.due_key)}
        <PaymentDueBadge status={status} />
      </div>
    )
  },
  // Those without a term stand as if they fell due after all others.
  sortBy: ({ payment_due_at }) => Date.parse(payment_due_at ?? "") || Number.MAX_SAFE_INTEGER,
}

const STATUS: DataColumn<PurchaseView> = {
  id: "status",
  header: "Estado",
  width: "hug",
  cell: (purchase) => (
    <Badge tone={purchase.status === "RECEIVED" ? "good" : "due"}>{statusText(purchase)}</Badge>
  ),
  sortBy: statusText,
}

/**
 * Both lists are built once, outside the component, so the table receives the same array on each
 * render. A new column has to be added to each list where it should appear.
 */
const LOCAL_COLUMNS = [PURCHASE, INVOICE, SUPPLIER, TOTAL, BALANCE, STATUS]
const CLOUD_COLUMNS = [PURCHASE, INVOICE, SUPPLIER, TOTAL, BALANCE, PAYMENT_DUE, STATUS]

/**
 * The row menu depends on the purchase: editing and returning need one that isn't deleted,
 * returning also needs it received, and paying needs a balance above zero. Details and payment
 * history are offered for every row.
 */
export function PurchasesTable({
  purchases,
  isLoading,
  question,
  isNarrowed,
  selectedIds,
  onSelect,
  onOpen,
  onShowPayments,
}: {
  purchases: readonly PurchaseView[]
  isLoading: boolean
  /** The filters that they passed. */
  question: unknown
  /**
   * Only chooses the message for an empty table; it doesn't filter anything.
   */
  isNarrowed: boolean
  selectedIds: readonly number[]
  onSelect: (ids: number[]) => void
  /** `withPayment` goes straight to the form that pays the supplier. */
  onOpen: (purchase: PurchaseView, withPayment?: boolean) => void
  /**
   * Receives the whole row, though the page keeps just its id.
   */
  onShowPayments: (purchase: PurchaseView) => void
}) {
  return (
    <DataTable
      columns={useIsCloudMode() ? CLOUD_COLUMNS : LOCAL_COLUMNS}
      rows={purchases}
      rowId={({ id }) => id}
      pageSize={PURCHASES_PAGE_SIZE}
      hasTwoLines
      question={question}
      isLoading={isLoading}
      empty={<NoRows isNarrowed={isNarrowed} />}
      selection={{
        ids: selectedIds,
        onChange: onSelect,
        // Names the purchase in the label, so that a screen reader can tell one row's checkbox
        // from another's.
        labelOf: ({ purchase_number }) => `Seleccionar ${purchase_number}`,
        pageLabel: "Seleccionar todas las de esta página",
      }}
      onOpen={(purchase) => onOpen(purchase)}
      actionsLabel="Opciones"
      actions={(purchase) => (
        <RowMenu label={`Opciones de ${purchase.purchase_number}`}>
          <MenuItem icon={Eye} label="Ver detalles" onClick={() => onOpen(purchase)} />
          {!purchase.is_deleted && (
            <MenuItem
              icon={Pencil}
              label="Editar compra"
              onClick={() => bridge().purchase.openEditWindow(purchase.id)}
            />
          )}
          {!purchase.is_deleted && purchase.status === "RECEIVED" && (
            <MenuItem
              icon={Undo2}
              label="Devolver productos"
              onClick={() => bridge().purchase.openEditWindow(purchase.id)}
            />
          )}
          <MenuItem icon={History} label="Ver historial de abonos" onClick={() => onShowPayments(purchase)} />
          {purchaseBalance(purchase) > 0 && (
            <MenuItem
              icon={HandCoins}
              tone="primary"
              label="Abonar a la compra"
              onClick={() => onOpen(purchase, true)}
            />
          )}
        </RowMenu>
      )}
    />
  )
}

/**
 * Without narrowing the page is in its "OWED" view, so an empty table means that nothing is owed,
 * not that nothing was ever bought. Otherwise the filters or the view may be hiding rows, and the
 * hint suggests changing them.
 */
const NoRows = ({ isNarrowed }: { isNarrowed: boolean }) =>
  isNarrowed ? (
    <ReportEmptyState
      icon={SearchX}
      title="Ninguna compra coincide"
      hint="Prueba con otra búsqueda, cambia el rango o la vista."
    />
  ) : (
    <ReportEmptyState
      icon={ShoppingBag}
      title="No hay compras por pagar"
      hint='Registra una compra con el botón "Comprar" o mira "Todas".'
    />
  )
