/*
 * Turns a selection of purchases into a plan of payments and sends that plan as one request. The
 * chosen ids are looked up in `listed`, grouped by supplier, and given one row each for the full
 * balance. The cards then edit the plan, its summary decides whether the form can be submitted,
 * and `pay` asks for confirmation before it builds the request. When `listed` changes, the plan is
 * made again around the new balances.
 */
import { useCallback, useMemo, useState } from "react"
import { addStoredMoney } from "../../../common/amounts.ts"
import { formatCount, formatCurrency } from "../../../common/formats/numbers.ts"
import type { PurchaseView } from "../../../common/purchasing/purchases.ts"
import { bridge } from "../../shell/bridge.ts"
import { alertFailure } from "../../shell/forms/alert-failure.ts"
import { FormButtons, FormDialog } from "../../shell/forms/form-dialog.tsx"
import type { FormStore } from "../../shell/forms/form-store.ts"
import { Cut } from "../../shell/kit/cut.tsx"
import { DialogFooter } from "../../shell/kit/layers/dialog.tsx"
import { refresh } from "../../shell/operations/refresh.ts"
import { groupBySupplier, type SupplierGroup } from "../group-by-supplier.ts"
import { purchaseBalance } from "../purchase-balances.ts"
import { addBulkPurchasePayments } from "../purchase-service.ts"
import { BulkPurchaseCard } from "./bulk-purchase-card.tsx"
import { buildPayments, computeSummary, newRow, type PlannedPurchase } from "./payment-rows.ts"

interface BulkPaymentProps {
  /** `openFor` takes the purchases; those that owe nothing are left out. */
  store: FormStore<unknown, readonly PurchaseView[]>
  /** As they stand now: something may have been paid since the dialog opened, also by a try that nobody answered. */
  listed: readonly PurchaseView[]
  /**
   * Runs after a success, and also after a failure whose alert lets the dialog close.
   */
  onPaid: () => void
}

/** Pays several suppliers' purchases at once, each from one or more sources: all of it or nothing. */
export function BulkPurchasePaymentModal({ store, listed, onPaid }: BulkPaymentProps) {
  const { subject: chosen } = store
  // The form compares `groups` by reference to see whether the purchases changed. Without the
  // memo, each draw of this dialog would pass a new array and make the plan be built again.
  const groups = useMemo(() => {
    // Without a subject the set is empty, so no purchase gets through.
    const ids = new Set(chosen?.map(({ id }) => id))
    // The selection gives the ids alone; balances come from `listed`. A purchase that was paid off
    // in the meantime, or is no longer listed, drops out.
    return groupBySupplier(listed.filter((purchase) => ids.has(purchase.id) && purchaseBalance(purchase) > 0))
  }, [chosen, listed])
  const purchaseCount = groups.reduce((count, { purchases }) => count + purchases.length, 0)
  const total = formatCurrency(addStoredMoney(groups.map(({ balance }) => balance)))
  return (
    <FormDialog
      store={store}
      className="w-[720px]"
      title="Abonar a compras seleccionadas"
      description={`${formatCount(purchaseCount, "compra", "compras")} de ${formatCount(groups.length, "proveedor", "proveedores")} · Saldo total seleccionado: ${total}`}
    >
      <PaymentForm store={store} groups={groups} onPaid={onPaid} />
    </FormDialog>
  )
}

/**
 * Keyed by purchase id. Replacing an entry keeps its place in the map, so an edit does not change
 * the order.
 */
type Plan = ReadonlyMap<number, PlannedPurchase>

/** What was typed stays where the balance is still the same. */
const planOf = (groups: readonly SupplierGroup[], last?: Plan): Plan =>
  new Map(
    groups
      .flatMap(({ purchases }) => purchases)
      .map((purchase) => {
        const balance = purchaseBalance(purchase)
        const typed = last?.get(purchase.id)
        // If 100 was owed and split into 60 and 40, that plan is reused while the balance is 100.
        // Once it is 70, the split is dropped for a single row of 70 without a source. A purchase
        // with no earlier plan takes the second way too.
        const isSame = typed?.balance === balance
        return [purchase.id, isSame ? typed : { purchaseId: purchase.id, balance, rows: [newRow(balance)] }]
      }),
  )

function PaymentForm({
  store,
  groups,
  onPaid,
}: Omit<BulkPaymentProps, "listed"> & { groups: readonly SupplierGroup[] }) {
  const [plan, setPlan] = useState(() => planOf(groups))
  const [plannedFor, setPlannedFor] = useState(groups)
  // Setting state while drawing makes React run this component again before it draws the cards, so
  // they don't meet a plan that lacks their purchase. `plannedFor` has to be set as well, or the
  // condition would stay true and the component would run without end.
  if (plannedFor !== groups) {
    setPlannedFor(groups)
    setPlan(planOf(groups, plan))
  }
  // Starting from the last plan rather than the drawn one leaves the callback without
  // dependencies, so it stays the same function and the memo of the cards works. The map is copied
  // because React ignores a state that is the same object.
  const change = useCallback(
    (planned: PlannedPurchase) => setPlan((last) => new Map(last).set(planned.purchaseId, planned)),
    [],
  )
  const planned = [...plan.values()]
  const { totalToPay, rowCount, hasExcess, canSubmit } = computeSummary(planned)

  // Gives false when the user declines, and the answer of the failure alert when the request
  // fails; a success returns nothing.
  const pay = async () => {
    const { dialog } = bridge()
    // Made once, before the first wait, so the closing message names the same count and total that
    // were confirmed.
    const what = `${formatCount(rowCount, "abono", "abonos")} por ${formatCurrency(totalToPay)}`
    if (!(await dialog.confirm(`¿Procesar ${what}?`, "Confirmar abonos"))) return false

    try {
      await addBulkPurchasePayments(
        groups.flatMap(({ purchases }) => purchases),
        { payments: buildPayments(planned) },
      )
    } catch (failure) {
      // A failed call may still have been carried out with its answer lost, so the balances are
      // read again here too.
      refresh("purchases", "money")
      const mayClose = await alertFailure(failure, "No se pudieron procesar los abonos")
      if (mayClose) onPaid()
      return mayClose
    }
    await dialog.alert(`Se procesaron ${what}.`, "info", "Abonos procesados")
    refresh("purchases", "money")
    onPaid()
  }

  return (
    <form
      noValidate
      onSubmit={(event) => {
        event.preventDefault()
        // Tested here as well as on the button, so an incomplete or excessive plan is not sent
        // however the submit event came about.
        if (canSubmit) store.save(pay, "")
      }}
    >
      {groups.length === 0 && (
        <p className="quiet py-6 text-center">No hay compras con saldo pendiente en la selección.</p>
      )}
      {groups.map(({ supplierId, supplierName, purchases, balance }) => (
        <section key={supplierId} className="grid grid-cols-1 gap-2">
          <h3 className="flex items-baseline gap-2 font-semibold">
            <Cut text={supplierName} />
            <span className="quiet flex-none font-normal text-sm">
              · {formatCount(purchases.length, "factura", "facturas")}
            </span>
            <span className="money ml-auto font-normal text-sm">
              Saldo <b className="is-bad font-semibold">{formatCurrency(balance)}</b>
            </span>
          </h3>
          {purchases.map((purchase) => (
            <BulkPurchaseCard
              key={purchase.id}
              purchase={purchase}
              planned={plan.get(purchase.id)!}
              disabled={store.isSaving}
              onChange={change}
            />
          ))}
        </section>
      ))}
      <DialogFooter>
        <p className="mr-auto self-center">
          Total a pagar{" "}
          <b className={`money text-lg font-semibold ${hasExcess ? "is-bad" : ""}`}>
            {formatCurrency(totalToPay)}
          </b>
        </p>
        <FormButtons
          store={store}
          submitLabel="Confirmar abonos"
          busyLabel="Procesando abonos..."
          canSubmit={canSubmit}
          missing={!canSubmit && !hasExcess && groups.length > 0 && "Cada abono necesita caja y monto"}
        />
      </DialogFooter>
    </form>
  )
}
