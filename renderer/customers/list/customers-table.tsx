/*
 * Shows the filtered customers as a paged table with selection, row actions and a menu. The rows
 * come from the list hook already narrowed, and the mode, the points setting and lending decide
 * which columns and actions appear. Opening a row and choosing "Editar" both go through edit,
 * which opens the customer form by way of its store. Selection lives in the bulk store, so the
 * table only reads the ids and reports changes through setSelected. The debt cell can lead on to
 * the credits report.
 */
import { Archive, ArchiveRestore, Banknote, FileText, HandCoins, Pencil, SearchX, Users } from "lucide-react"
import type { SyntheticEvent } from "react"
import { Link } from "react-router"
import type { CustomerRecord } from "../../../common/access/customers.ts"
import { formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import { rawChannels } from "../../shell/bridge.ts"
import { Badge } from "../../shell/kit/badge.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { InitialsAvatar } from "../../shell/kit/initials-avatar.tsx"
import { MenuItem, MenuSeparator } from "../../shell/kit/layers/floating-panel.tsx"
import { ContactCell } from "../../shell/kit/lists/contact-cell.tsx"
import { type DataColumn, DataTable } from "../../shell/kit/lists/data-table.tsx"
import { ReportEmptyState } from "../../shell/kit/lists/report-rows.tsx"
import { RowMenu } from "../../shell/kit/lists/row-menu.tsx"
import { useIsInRail } from "../../shell/navigation/use-navigation.ts"
import { useIsCloudMode } from "../../shell/profile/app-mode.ts"
import { usePermissions } from "../../shell/profile/permissions.ts"
import { useIsLenderMode } from "../../shell/profile/profile.ts"
import { useCustomerAdvanceStore } from "../advance-form.tsx"
import { openDebtPayment } from "../debt-payment.tsx"
import { useCustomerFormStore } from "../form/customer-form.tsx"
import type { Lending } from "../lending/use-lending.ts"
import { setSelected, toggleArchive, useCustomerBulkStore } from "./customer-archive.ts"
import type { CustomerList } from "./customer-list.ts"
import { useCustomerPoints } from "./customer-points.ts"

const CUSTOMERS_PAGE_SIZE = 25
const NOTHING = <span className="quiet">—</span>

// The table sorts again whenever it is given another function.
const nameOf = ({ name }: CustomerRecord) => name

/**
 * Built anew on each render because the loan badge depends on the borrower ids. Its sortBy is
 * still the one shared nameOf, so a new column object brings no new sort function. Without ids,
 * isBorrower is undefined and no badge shows.
 */
const nameColumn = (borrowerIds: Set<number> | undefined): DataColumn<CustomerRecord> => ({
  id: "name",
  header: "Cliente",
  width: "fill",
  className: "min-w-56",
  cell: (customer) => <Identity customer={customer} isBorrower={borrowerIds?.has(customer.id)} />,
  sortBy: nameOf,
})

/**
 * Kept outside the component so that cells and sort functions stay the same between renders. Each
 * sortBy gives a missing value a plain substitute, an empty text or 0, so those rows compare with
 * the others.
 */
const COLUMNS = {
  phone: {
    id: "phone",
    header: "Contacto",
    width: "hug",
    cell: ({ phone, email }) => <ContactCell className="max-w-72" phone={phone} email={email} />,
    sortBy: ({ phone }) => phone ?? "",
  },
  category: {
    id: "category",
    header: "Categoría",
    width: "hug",
    cell: ({ category }) =>
      category ? (
        <Badge title={category.name}>
          <Cut className="max-w-40" text={category.name} />
        </Badge>
      ) : (
        NOTHING
      ),
    sortBy: ({ category }) => category?.name ?? "",
  },
  debt: {
    id: "debt",
    header: "Debe",
    align: "right",
    className: "min-w-32",
    // Zero and a missing debt both show the dash, so Debt is mounted only where there is an
    // amount.
    cell: (customer) => (customer.debt ? <Debt customer={customer} /> : NOTHING),
    sortBy: ({ debt }) => debt ?? 0,
  },
  advance: {
    id: "advance_balance",
    header: "Anticipo",
    align: "right",
    className: "min-w-32",
    cell: ({ advance_balance }) =>
      advance_balance > 0 ? <b className="font-semibold">{formatCurrency(advance_balance)}</b> : NOTHING,
    sortBy: ({ advance_balance }) => advance_balance ?? 0,
  },
  points: {
    id: "points",
    header: "Puntos",
    align: "right",
    // Zero points are written as a quiet 0, not as the dash that debts and advances use.
    cell: ({ points }) => (
      <span className={points > 0 ? "font-semibold text-primary" : "quiet"}>{formatNumber(points ?? 0)}</span>
    ),
    sortBy: ({ points }) => points ?? 0,
  },
} satisfies Record<string, DataColumn<CustomerRecord>>

/**
 * Reads the store at the moment of the click, so the table does not subscribe to the form and is
 * not drawn again when the form changes.
 */
const edit = ({ id }: CustomerRecord) => useCustomerFormStore.getState().openEdit(id)

/**
 * Picks the columns by mode. A selling business outside the cloud with points enabled gets name,
 * contact, debt, advance and points; in the cloud the category comes in and the debt goes out. A
 * lender outside the cloud is left with name and contact. "Prestar" needs lending and a customer
 * who is not archived.
 */
export function CustomersTable({ list, lending }: { list: CustomerList; lending: Lending }) {
  const isCloud = useIsCloudMode()
  const sells = !useIsLenderMode()
  // Undefined until the setting has been read, so the points column stays out until it is known to
  // be enabled.
  const pointsEnabled = useCustomerPoints().data?.enabled
  // Picks out the ids alone, so a change to the store's isArchiving does not redraw the table.
  const selectedIds = useCustomerBulkStore((store) => store.selectedIds)
  return (
    <DataTable
      columns={[
        nameColumn(lending?.borrowerIds),
        COLUMNS.phone,
        ...(isCloud ? [COLUMNS.category] : []),
        ...(sells && !isCloud ? [COLUMNS.debt] : []),
        ...(sells ? [COLUMNS.advance] : []),
        ...(sells && pointsEnabled ? [COLUMNS.points] : []),
      ]}
      rows={list.filteredCustomers}
      rowId={({ id }) => id}
      pageSize={CUSTOMERS_PAGE_SIZE}
      hasTwoLines
      question={[list.search, list.categoryFilter, list.view]}
      isLoading={list.isLoading}
      empty={<NoRows isFiltered={list.isFiltered} />}
      selection={{ ids: selectedIds, onChange: setSelected, labelOf: ({ name }) => `Seleccionar a ${name}` }}
      onOpen={edit}
      actions={(customer) => (
        <>
          {lending && !customer.is_archived && (
            <Button
              variant="outline"
              size="sm"
              aria-label={`Prestar a ${customer.name}`}
              onClick={() => lending.form.openFor(customer)}
            >
              <HandCoins aria-hidden />
              Prestar
            </Button>
          )}
          <CustomerRowActions customer={customer} showSalesActions={sells} />
        </>
      )}
      rowClassName={({ is_archived }) => is_archived && "quiet"}
    />
  )
}

const CREDITS_PATH = "/dashboard/reports/credits"
/**
 * Keeps clicks and key presses on the link from bubbling to the row, where they could also open
 * the customer for editing.
 */
const keepFromRow = (event: SyntheticEvent) => event.stopPropagation()

/** Leads to the sales that are still to be paid. */
function Debt({ customer: { name, debt = 0 } }: { customer: CustomerRecord }) {
  const amount = formatCurrency(debt)
  // The link is offered only when the credits report is in the user's rail; otherwise the amount
  // is plain text. The name is encoded because it goes into a query string: "A & B" becomes
  // "A%20%26%20B", where a bare & would cut the search short.
  if (!useIsInRail(CREDITS_PATH)) return <b className="is-due font-semibold">{amount}</b>
  return (
    <Button variant="link" asChild>
      <Link
        to={`${CREDITS_PATH}?search=${encodeURIComponent(name)}`}
        title={`Ver en Cartera lo que debe ${name}`}
        onClick={keepFromRow}
        onKeyDown={keepFromRow}
      >
        {amount}
      </Link>
    </Button>
  )
}

/**
 * The second line names the kind of document: a COMPANY with number 900 reads "NIT 900", any other
 * person type "Doc. 900", and a customer without a number "Sin documento". The block has a fixed
 * height, so badges beside the name do not make a row taller.
 */
function Identity({
  customer: { name, person_type, doc_number, is_archived },
  isBorrower,
}: {
  customer: CustomerRecord
  isBorrower: boolean | undefined
}) {
  return (
    <div className="flex h-14 items-center gap-3">
      <InitialsAvatar name={name} isDimmed={is_archived} />
      <div className="min-w-0">
        <div className="flex items-center gap-2">
          <Cut className="font-semibold" text={name} />
          {is_archived && <Badge>Archivado</Badge>}
          {isBorrower && <Badge tone="primary">Préstamo vigente</Badge>}
        </div>
        <Cut
          as="div"
          className="quiet text-xs"
          text={doc_number ? `${person_type === "COMPANY" ? "NIT" : "Doc."} ${doc_number}` : "Sin documento"}
        />
      </div>
    </div>
  )
}

/**
 * A component of its own because a hook cannot be called under a condition: the permission is read
 * here, only for customers with a debt. Without the permission it renders nothing.
 */
function PayDebt({ customer }: { customer: CustomerRecord }) {
  const { canChargeOrders } = usePermissions()
  return (
    canChargeOrders && (
      <MenuItem icon={Banknote} label="Recibir pago de la deuda" onClick={() => openDebtPayment(customer)} />
    )
  )
}

/**
 * The sales entries are left out for lenders, while editing and archiving stay for everyone. The
 * debt goes through Boolean because React would print a bare 0 in the menu. One entry serves both
 * ways of archiving: its icon, label and tone follow is_archived, and toggleArchive gets the whole
 * customer.
 */
const CustomerRowActions = ({
  customer,
  showSalesActions,
}: {
  customer: CustomerRecord
  showSalesActions: boolean
}) => (
  <RowMenu label={`Acciones de ${customer.name}`}>
    <MenuItem icon={Pencil} label="Editar" onClick={() => edit(customer)} />
    {showSalesActions && (
      <>
        {Boolean(customer.debt) && <PayDebt customer={customer} />}
        <MenuItem
          icon={HandCoins}
          label="Registrar anticipo"
          onClick={() => useCustomerAdvanceStore.getState().openFor(customer)}
        />
        <MenuItem
          icon={FileText}
          label="Historial de ventas"
          onClick={() => rawChannels().send("open-customer-sales-history", customer.id)}
        />
      </>
    )}
    <MenuSeparator />
    <MenuItem
      icon={customer.is_archived ? ArchiveRestore : Archive}
      label={customer.is_archived ? "Desarchivar" : "Archivar"}
      tone={customer.is_archived ? "default" : "rose"}
      onClick={() => toggleArchive(customer)}
    />
  </RowMenu>
)

/**
 * An empty result of a search or category asks for another question; without either, the hint is
 * to create the first customer.
 */
const NoRows = ({ isFiltered }: { isFiltered: boolean }) =>
  isFiltered ? (
    <ReportEmptyState
      icon={SearchX}
      title="Ningún cliente coincide"
      hint="Prueba con otra búsqueda o quita el filtro de categoría."
    />
  ) : (
    <ReportEmptyState
      icon={Users}
      title="Aún no tienes clientes"
      hint='Crea tu primer cliente con el botón "Nuevo cliente".'
    />
  )
