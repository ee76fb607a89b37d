/*
 * Shows one carrier's contact data, debts and recent payments in a dialog, and starts the payment
 * of a debt. The id held by the store drives a single query, and the figures and both tables are
 * drawn from its result. The button beside the contact data and those in the debts table both end
 * in `pay`, which reduces the credit to what the payment form needs and hands it to `openPayment`.
 */
import { useQuery } from "@tanstack/react-query"
import { HandCoins } from "lucide-react"
import { formatInMachineZone } from "../../../common/formats/date-time.ts"
import { formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import type { DetailedCarrier, FreightCredit, FreightPayment } from "../../../common/purchasing/carriers.ts"
import { creditStatusLook } from "../../shell/documents/credit-statuses.ts"
import { FormDialog } from "../../shell/forms/form-dialog.tsx"
import { FormSection } from "../../shell/forms/form-section.tsx"
import { createFormStore } from "../../shell/forms/form-store.ts"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { Badge } from "../../shell/kit/badge.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { StatStrip } from "../../shell/kit/figures/summary.tsx"
import { type DataColumn, DataTable } from "../../shell/kit/lists/data-table.tsx"
import { FREIGHT_METHODS, openPayment } from "./carrier-payment.ts"
import { CARRIER_QUERY_KEYS, getCarrierById } from "./carrier-service.ts"
import { DebtAmount } from "./debt-amount.tsx"

/** `openFor` takes the carrier's id. */
export const useCarrierDetailStore = createFormStore<unknown, number>()

/** What is owed to a carrier for each purchase, and what was paid. */
export function CarrierDetail() {
  const store = useCarrierDetailStore()
  // Hooks must run at each draw, also with no carrier chosen, so 0 fills the key then. `enabled`
  // keeps the query from reading by itself while the dialog is closed.
  const id = store.subject ?? 0
  // The id is part of the key, so one carrier's data is not shown for another.
  const reading = useQuery({
    queryKey: CARRIER_QUERY_KEYS.carrier(id),
    queryFn: () => getCarrierById(id),
    enabled: store.isOpen,
    meta: { inSnapshot: false },
  })
  return (
    <FormDialog store={store} title={reading.data?.name ?? "Detalle del transportista"} className="w-[820px]">
      <Loaded query={reading} text="No se pudo cargar la información del transportista.">
        {(carrier) => <Accounts carrier={carrier} />}
      </Loaded>
    </FormDialog>
  )
}

/**
 * Falls back to the purchase's id when the number is null or empty: purchase 42 without a number
 * reads "#42".
 */
const numberOf = ({ purchase_sale_number, purchase_id }: FreightCredit) =>
  purchase_sale_number || `#${purchase_id}`

/**
 * The form gets a copy of the figures as they were read here, and checks the typed amount against
 * that balance. `Number` makes sure that it compares and formats numbers, even if a figure came as
 * text.
 */
const pay = (credit: FreightCredit) =>
  openPayment({
    carrierCreditId: credit.id,
    balance: Number(credit.balance),
    paid: Number(credit.paid_amount),
    purchaseLabel: numberOf(credit),
  })

/**
 * A debt offers its payment button while its balance is above 0. Empty lists are replaced by a
 * sentence, so neither table is drawn without rows.
 */
const Accounts = ({ carrier }: { carrier: DetailedCarrier }) => (
  <div className="grid gap-4">
    <Contact carrier={carrier} />
    <StatStrip
      ariaLabel="Cuentas del transportista"
      items={[
        {
          label: "Deuda pendiente",
          value: formatCurrency(carrier.pending_balance),
          valueClassName: carrier.pending_balance > 0 ? "is-bad" : undefined,
        },
        {
          label: "Total pagado",
          value: formatCurrency(carrier.paid_total),
          valueClassName: "is-good",
          hint: "sin lo devuelto",
        },
        { label: "Compras", value: formatNumber(carrier.total_purchases) },
      ]}
    />
    <FormSection title="Deudas por compra">
      {carrier.credits.length > 0 ? (
        <DataTable
          columns={CREDIT_COLUMNS}
          rows={carrier.credits}
          rowId={({ id }) => id}
          actions={(credit) =>
            credit.balance > 0 && (
              <Button variant="outline" size="sm" onClick={() => pay(credit)}>
                Abonar
              </Button>
            )
          }
        />
      ) : (
        <p className="quiet text-sm">Este transportista no tiene deudas registradas.</p>
      )}
    </FormSection>
    <FormSection title="Abonos recientes">
      {carrier.recent_payments.length > 0 ? (
        <DataTable columns={PAYMENT_COLUMNS} rows={carrier.recent_payments} rowId={({ id }) => id} />
      ) : (
        <p className="quiet text-sm">Aún no se han registrado abonos.</p>
      )}
    </FormSection>
  </div>
)

/**
 * The button here is a shortcut for a carrier with exactly one unpaid credit. With none there is
 * nothing to pay, and with two or more it could not tell which one is meant, so it is disabled and
 * the hint says why.
 */
function Contact({ carrier: { identification, phone, email, credits } }: { carrier: DetailedCarrier }) {
  const pending = credits.filter(({ status }) => status !== "PAID")
  // Undefined when nothing is pending, and merely the first when several are. The `only!` in the
  // click handler relies on the button being disabled unless the count is 1.
  const [only] = pending
  // Serves as the button's tooltip in all three cases, and also as visible text beside it while
  // the button is disabled.
  const hint =
    pending.length === 0
      ? "No hay créditos pendientes"
      : pending.length > 1
        ? "Selecciona el crédito desde la tabla"
        : "Registrar abono"
  // A missing or empty value keeps its label and gets a dash, so the three entries stay in place
  // for each carrier.
  return (
    <div className="flex items-center justify-between gap-4">
      <dl className="flex flex-wrap gap-x-6 gap-y-1 text-sm">
        {Object.entries({ Identificación: identification, Teléfono: phone, Correo: email }).map(
          ([label, value]) => (
            <div key={label} className="flex gap-1.5">
              <dt className="quiet">{label}:</dt>
              <dd>{value || "—"}</dd>
            </div>
          ),
        )}
      </dl>
      <span className="flex flex-none items-center gap-3">
        {pending.length !== 1 && <small className="quiet text-xs">{hint}</small>}
        <Button title={hint} disabled={pending.length !== 1} onClick={() => pay(only!)}>
          <HandCoins aria-hidden />
          Registrar abono
        </Button>
      </span>
    </div>
  )
}

/**
 * Declared below the component that uses it, which works because the components read it when they
 * draw, after the whole module has run. Being outside them, it is also the same array at each
 * draw.
 */
const CREDIT_COLUMNS: DataColumn<FreightCredit>[] = [
  { id: "purchase", header: "Nº Compra", cell: numberOf },
  { id: "total", header: "Total", align: "right", cell: ({ total }) => formatCurrency(total) },
  { id: "paid", header: "Pagado", align: "right", cell: ({ paid_amount }) => formatCurrency(paid_amount) },
  {
    id: "balance",
    header: "Saldo",
    align: "right",
    cell: ({ balance }) => <DebtAmount balance={balance} />,
  },
  {
    id: "status",
    header: "Estado",
    cell: ({ status }) => {
      // Text and colour come from one lookup, so they can't disagree about a status.
      const { label, tone } = creditStatusLook(status)
      return <Badge tone={tone}>{label}</Badge>
    },
  },
  {
    id: "date",
    header: "Fecha",
    cell: ({ created_at }) => formatInMachineZone(created_at, "DD MMM YYYY"),
  },
]

/** The bank or the wallet that paid. */
const resolveAccountLabel = ({ payment_method, bank, wallet }: FreightPayment) =>
  ({ CASH: null, BANK: bank?.name, WALLET: wallet?.name })[payment_method] || "—"

/**
 * Payments refer to their credit by its own id, not by the purchase number that the debts table
 * shows.
 */
const PAYMENT_COLUMNS: DataColumn<FreightPayment>[] = [
  {
    id: "date",
    header: "Fecha",
    width: "hug",
    // Has the time besides the date, unlike the debts, so that several payments of one day can be
    // told apart.
    cell: ({ created_at }) => formatInMachineZone(created_at, "DD MMM YYYY, hh:mm a"),
  },
  { id: "credit", header: "Crédito", cell: ({ carrier_credit_id }) => `#${carrier_credit_id}` },
  { id: "amount", header: "Monto", align: "right", cell: ({ amount }) => formatCurrency(amount) },
  { id: "method", header: "Método", cell: ({ payment_method }) => FREIGHT_METHODS[payment_method].label },
  {
    id: "account",
    header: "Banco / Billetera",
    // Cash has no account, and a bank or wallet may come without a name; either way the cell shows
    // a dash.
    cell: (payment) => <Cut as="div" text={resolveAccountLabel(payment)} className="max-w-44" />,
  },
  {
    id: "description",
    header: "Descripción",
    width: "fill",
    // An empty description gets the dash too, not just a null one.
    cell: ({ description }) => <Cut as="div" text={description || "—"} />,
  },
]
