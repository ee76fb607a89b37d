/*
 * Draws the settlement card of one supplier: its purchases with their balances, the amount to pay,
 * its accounts and an optional detail. The amount and the detail live in the card's state until
 * the button hands them to the caller. The smaller components below only display the group. Typing
 * another amount changes the hint and what is printed, never the balances listed.
 */
import { Building2, Landmark, Printer } from "lucide-react"
import { useState } from "react"
import { centsOf } from "../../../common/amounts.ts"
import { formatCount, formatCurrency } from "../../../common/formats/numbers.ts"
import type { SupplierPaymentAccount } from "../../../common/purchasing/suppliers.ts"
import { AmountInput } from "../../shell/forms/form-fields.tsx"
import { useRunning } from "../../shell/forms/use-running.ts"
import { Button } from "../../shell/kit/button.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import { Textarea } from "../../shell/kit/fields/input.tsx"
import { purchaseBalance } from "../purchase-balances.ts"
import type { SettlementGroup } from "./settlement-groups.ts"

/** What one supplier is to be paid: the whole balance, unless another amount is typed. */
export function SettlementGroupCard({
  group,
  isSupplierKnown,
  onPrint,
}: {
  group: SettlementGroup
  /** False while the supplier's document and accounts could not be read. */
  isSupplierKnown: boolean
  /** Ends when the attempt is over. */
  onPrint: (entered: { amount: number; detail: string }) => Promise<void>
}) {
  // The balance is read on mount only. A later one wouldn't reach this state, so the parent has to
  // remount the card when the balance changes.
  const [amount, setAmount] = useState(group.balance)
  const [detail, setDetail] = useState("")
  const [isPrinting, run] = useRunning()
  // Subtracting in cents avoids the residue of decimals: 0.3 - 0.1 gives 0.19999999999999998,
  // while 30 - 10 cents gives 0.2. Below zero when more than the balance is typed.
  const rest = (centsOf(group.balance) - centsOf(amount)) / 100
  // True for any positive amount other than the balance, larger ones included. With a balance of
  // 100, typing 40 hints at 60 left, and typing 120 says it is 20 more than the balance. At zero
  // the field shows its error instead.
  const isPartial = amount > 0 && amount !== group.balance

  // The accounts are left out when the supplier couldn't be read, since an empty list would then
  // be shown as having none configured. The button is disabled under the same condition that
  // raises the amount's error, so the two must change together.
  return (
    <section aria-label={group.supplierName} className="panel gap-4 p-4">
      <Head group={group} isSupplierKnown={isSupplierKnown} />
      <Purchases group={group} />
      <div>
        <Field
          label="Monto a pagar"
          error={amount <= 0 && "Ingresá un monto mayor a cero para imprimir."}
          hint={
            isPartial && (
              <span className="is-due">
                {rest < 0
                  ? `Son ${formatCurrency(-rest)} más que el saldo total.`
                  : `Abono parcial. Saldo tras el pago: ${formatCurrency(rest)}`}
              </span>
            )
          }
        >
          <AmountInput
            prefix="$ "
            separator=" "
            placeholder="$ 0"
            decimalScale={2}
            value={amount}
            onType={setAmount}
          />
        </Field>
      </div>
      {isSupplierKnown && <Accounts accounts={group.accounts} />}
      <Field label="Detalle (opcional)">
        <Textarea
          rows={2}
          className="resize-none"
          placeholder="Ej: Entregar a Marta · Pagar en efectivo · Confirmar recibido"
          value={detail}
          onChange={({ target }) => setDetail(target.value)}
        />
      </Field>
      <Button
        className="w-full"
        busy={isPrinting}
        disabled={amount <= 0}
        onClick={() => run(() => onPrint({ amount, detail }))}
      >
        <Printer aria-hidden />
        Imprimir ticket
      </Button>
    </section>
  )
}

/**
 * With the supplier unread, a null document says nothing about whether one is registered, so only
 * the count of purchases is shown.
 */
function Head({ group, isSupplierKnown }: { group: SettlementGroup; isSupplierKnown: boolean }) {
  const { supplierName, supplierDoc, purchases } = group
  const count = formatCount(purchases.length, "factura", "facturas")
  const document = supplierDoc ? `NIT/CC: ${supplierDoc}` : "Sin NIT/CC registrado"
  return (
    <div className="flex items-center gap-3">
      <span className="tile info">
        <Building2 aria-hidden />
      </span>
      <div className="min-w-0">
        <Cut as="h3" className="font-semibold" text={supplierName} />
        <p className="quiet text-xs">{isSupplierKnown ? `${document} · ${count}` : count}</p>
      </div>
    </div>
  )
}

/**
 * Each row shows what is still owed on a purchase, not its total, so the rows can be compared with
 * the balance at the end. That one comes from the group and is not added up here.
 */
const Purchases = ({ group: { purchases, balance } }: { group: SettlementGroup }) => (
  <dl className="amount-list">
    {purchases.map((purchase) => (
      <div key={purchase.id}>
        <dt>{purchase.purchase_number}</dt>
        <dd className="money">{formatCurrency(purchaseBalance(purchase))}</dd>
      </div>
    ))}
    <div>
      <dt>Saldo total</dt>
      <dd className="money">{formatCurrency(balance)}</dd>
    </div>
  </dl>
)

/**
 * Empty parts are filtered out before joining, so an account without a type shows its entity
 * alone, with no dangling separator. The agreement is shown only where there is one. Rows are
 * keyed by position, which is enough for a list that is only displayed.
 */
const Accounts = ({ accounts }: { accounts: readonly SupplierPaymentAccount[] }) => (
  <section>
    <h4 className="mb-1.5 flex items-center gap-2 font-semibold text-sm">
      <Landmark aria-hidden className="size-4" />
      Dónde pagar
    </h4>
    {accounts.length === 0 ? (
      <p className="quiet rounded-md border border-dashed px-3 py-2 text-sm">
        Este proveedor no tiene cuentas de pago configuradas. Se imprimirá igual, sin la sección de destino.
      </p>
    ) : (
      <ul className="grid grid-cols-2 gap-2">
        {accounts.map((account, place) => (
          <li key={place} className="min-w-0 rounded-md border px-3 py-2 text-sm">
            <strong className="font-semibold">
              {[account.entity_name, account.account_type].filter(Boolean).join(" · ")}
            </strong>
            <div>No. {account.account_number}</div>
            <div className="quiet">
              {account.document_type} {account.document_number}
              {account.agreement_number && ` · Convenio ${account.agreement_number}`}
            </div>
          </li>
        ))}
      </ul>
    )}
  </section>
)
