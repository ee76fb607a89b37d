import { Banknote, History, Landmark, type LucideIcon, Monitor, Truck, Wallet } from "lucide-react"
import type { ReactNode } from "react"
import { addMoney, addStoredMoney } from "../../../common/amounts.ts"
import { formatInMachineZone } from "../../../common/formats/date-time.ts"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import type { PurchasePaymentView, PurchaseView } from "../../../common/purchasing/purchases.ts"
import { type CashSourceItem, findItem, useCashSources } from "../../finance/sources/cash-sources.ts"
import { FormDialog } from "../../shell/forms/form-dialog.tsx"
import type { FormStore } from "../../shell/forms/form-store.ts"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { ReportEmptyState } from "../../shell/kit/lists/report-rows.tsx"
import { paymentMethodText } from "../payment-method.ts"
import { purchaseBalance, returnedOf } from "../purchase-balances.ts"
import { usePurchaseById } from "../purchase-service.ts"

/** What was paid for one purchase, oldest first. `openFor` takes its id. */
export const PurchasePaymentsHistoryModal = ({ store }: { store: FormStore<unknown, number> }) => (
  <FormDialog store={store} className="w-[1040px]" icon={History} title="Historial de abonos">
    <Payments purchaseId={store.subject!} />
  </FormDialog>
)

function Payments({ purchaseId }: { purchaseId: number }) {
  return (
    <Loaded query={usePurchaseById(purchaseId)} what="la compra">
      {(purchase) => (
        <>
          <HeaderSummary purchase={purchase} />
          {purchase.payments.length > 0 ? (
            <PaymentsTable {...purchase} />
          ) : (
            <ReportEmptyState
              icon={History}
              title="Sin abonos registrados"
              hint="Esta compra aún no tiene pagos asociados."
            />
          )}
        </>
      )}
    </Loaded>
  )
}

function HeaderSummary({ purchase }: { purchase: PurchaseView }) {
  const { purchase_number, supplier_name, total } = purchase
  const balance = purchaseBalance(purchase)
  return (
    <dl className="grid grid-cols-2 gap-3 sm:grid-cols-4">
      <HeaderCell label="Compra">
        <Cut as="div" text={purchase_number} className="font-mono" />
      </HeaderCell>
      <HeaderCell label="Proveedor">
        <CutBesideIcon className="min-w-0" icon={Truck} text={supplier_name} />
      </HeaderCell>
      <HeaderCell label="Total">
        <Cut as="div" text={formatCurrency(total)} />
      </HeaderCell>
      <HeaderCell label="Saldo">
        <Cut as="div" text={formatCurrency(balance)} className={balance > 0 ? "is-bad" : "is-good"} />
      </HeaderCell>
    </dl>
  )
}

const HeaderCell = ({ label, children }: { label: string; children: ReactNode }) => (
  <div className="min-w-0 rounded-md bg-muted px-3 py-2">
    <dt className="text-2xs font-semibold uppercase tracking-wider text-muted-foreground">{label}</dt>
    <dd className="font-semibold">{children}</dd>
  </div>
)

const HEADS = ["#", "Fecha y hora", "Método", "Origen", "Usuario", "Notas"]

function PaymentsTable({
  payments,
  credit,
  is_deleted,
}: Pick<PurchaseView, "payments" | "credit" | "is_deleted">) {
  const { flatItems: sources } = useCashSources()
  const made = addStoredMoney(payments.map(({ amount }) => amount))
  const returned = returnedOf(payments, credit)
  const paid = addMoney(made, -returned)
  return (
    <>
      <div className="table-scroll">
        <table className="grid-table">
          <thead>
            <tr>
              {HEADS.map((head) => (
                <th key={head} scope="col">
                  {head}
                </th>
              ))}
              <th scope="col" className="r">
                Monto
              </th>
            </tr>
          </thead>
          <tbody>
            {payments.map((payment) => (
              <PaymentRow key={payment.id} payment={payment} sources={sources} />
            ))}
          </tbody>
          <tfoot>
            {returned > 0 && (
              <tr>
                <th scope="row" colSpan={HEADS.length} className="r">
                  Devuelto al corregir la compra
                </th>
                <td className="r money">{formatCurrency(-returned)}</td>
              </tr>
            )}
            <tr>
              <th scope="row" colSpan={HEADS.length} className="r">
                Total abonado ({payments.length})
              </th>
              <td className="r money is-good font-bold">{formatCurrency(paid)}</td>
            </tr>
          </tfoot>
        </table>
      </div>
      {paid > 0 && !is_deleted && (
        <p className="quiet text-sm">
          ¿Abonaste de más? Con «Editar compra», baja los costos hasta lo que sí pagaste y recibe la
          diferencia. Después busca la compra en «Todas» y vuelve a subirlos.
        </p>
      )}
    </>
  )
}

function PaymentRow({ payment, sources }: { payment: PurchasePaymentView; sources: CashSourceItem[] }) {
  const { payment_number, created_at, created_by, notes, amount } = payment
  const source = resolveSource(payment, sources)
  return (
    <tr>
      <td className="hug font-mono">{payment_number}</td>
      <td className="hug">{formatInMachineZone(created_at, "DD MMM YYYY · hh:mm a")}</td>
      <td>
        {/* The source beside it names the bank too, and the notes need the room. */}
        <CutBesideIcon className="max-w-30" icon={Banknote} text={paymentMethodText(payment)} />
      </td>
      <td>{source ? <CutBesideIcon icon={source.icon} text={source.label} /> : "—"}</td>
      <td>
        <Cut as="div" text={created_by || "—"} className="max-w-24" />
      </td>
      <td className="w-full max-w-0">
        <Cut as="div" text={notes || "—"} />
      </td>
      <td className="r money is-good font-bold">{formatCurrency(amount)}</td>
    </tr>
  )
}

const CutBesideIcon = ({
  icon: Icon,
  text,
  className = "max-w-40",
}: {
  icon: LucideIcon
  text: string
  className?: string
}) => (
  <span className={joinClasses("flex items-center gap-1.5", className)}>
    <Icon aria-hidden className="quiet size-4 flex-none" />
    <Cut text={text} />
  </span>
)

const SOURCE_FALLBACK = {
  wallet: { label: "Billetera", icon: Wallet },
  bank: { label: "Banco", icon: Landmark },
  cash_register: { label: "Caja registradora", icon: Monitor },
}

/** By its present name; one that is no longer listed, by what the payment kept of it. */
export function resolveSource(
  { source_type, source_id, bank_name }: Pick<PurchasePaymentView, "source_type" | "source_id" | "bank_name">,
  sources: CashSourceItem[],
) {
  if (!source_type) return null
  const { label, icon } = SOURCE_FALLBACK[source_type]
  const listed = findItem(sources, { type: source_type, id: source_id ?? 0 })
  return { label: listed?.name ?? ((source_type === "bank" && bank_name) || label), icon }
}
