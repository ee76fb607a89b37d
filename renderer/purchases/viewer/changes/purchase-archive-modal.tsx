/*
 * Asks for confirmation before archiving a purchase and collects what the request needs: the cash
 * source that receives the refund, and for an admin the choice to force the stock adjustment. The
 * amounts paid to supplier and carrier decide whether a refund is asked about at all, and the
 * status decides whether stock is mentioned. Submitting first checks the destination, then runs
 * the archive request through the dialog's store. Afterwards the cached purchase is dropped, the
 * affected lists are refreshed and the caller is told.
 */
import { Archive } from "lucide-react"
import { useId, useState } from "react"
import { addMoney } from "../../../../common/amounts.ts"
import { formatCurrency } from "../../../../common/formats/numbers.ts"
import type { PurchaseView } from "../../../../common/purchasing/purchases.ts"
import { CashSourceSelector } from "../../../finance/sources/cash-source-selector.tsx"
import type { CashSourceRef } from "../../../finance/sources/cash-sources.ts"
import { alertFailure } from "../../../shell/forms/alert-failure.ts"
import { DialogForm, FormDialog } from "../../../shell/forms/form-dialog.tsx"
import type { DialogState } from "../../../shell/forms/form-store.ts"
import { mayClose } from "../../../shell/http/api-error.ts"
import { isCloudService } from "../../../shell/http/base-url.ts"
import { queryClient } from "../../../shell/http/query-client.ts"
import { Alert, AlertTitle } from "../../../shell/kit/alert.tsx"
import { Badge } from "../../../shell/kit/badge.tsx"
import { Switch } from "../../../shell/kit/fields/switch.tsx"
import { toast } from "../../../shell/kit/layers/alerts.tsx"
import { refresh } from "../../../shell/operations/refresh.ts"
import { usePermissions } from "../../../shell/profile/permissions.ts"
import { archivePurchase, PURCHASES_QUERY_KEYS } from "../../purchase-service.ts"

interface ArchiveProps {
  store: DialogState
  purchase: PurchaseView
  /**
   * Runs once the cache has been cleaned up, and not at all when the failure is thrown on to the
   * store.
   */
  onArchived: () => void
}

/** Takes a purchase out of the books: what was paid comes back, and so do its goods. */
export const PurchaseArchiveModal = (props: ArchiveProps) => (
  <FormDialog store={props.store} icon={Archive} title="Archivar compra">
    <ArchiveForm {...props} />
  </FormDialog>
)

function ArchiveForm({ store, purchase, onArchived }: ArchiveProps) {
  const { id, purchase_number, status, lines, credit, carrier_credit } = purchase
  const { isAdmin } = usePermissions()
  const [destination, setDestination] = useState<CashSourceRef | null>(null)
  // Turned on by the first attempt to submit without a destination, so the error does not greet
  // someone who has just opened the dialog. It stays on, but the message goes away once a source
  // is chosen.
  const [isDestinationAsked, setDestinationAsked] = useState(false)
  const [forcesStock, setForcesStock] = useState(false)
  const isReceived = status === "RECEIVED"
  // What an edit has refunded stands in the payments still, and is not refunded again.
  const toSupplier = credit?.paid_amount ?? 0
  // Kept apart from the supplier's part for the breakdown, although both are refunded to the same
  // cash source.
  const toCarrier = carrier_credit?.paid_amount ?? 0
  // With 40,000 paid to the supplier and 15,000 to the carrier the refund is 55,000. This total
  // appears in the dialog and also goes out as seen_paid.
  const refund = addMoney(toSupplier, toCarrier)
  // A purchase on which nothing was paid needs no destination, so it can be archived straight
  // away.
  const lacksDestination = refund > 0 && !destination

  // Runs after submit has made sure that a refund has its destination, which is what the non-null
  // assertions below rely on.
  const archive = async () => {
    try {
      // Without a refund both source fields are sent as null, even if a destination had been
      // picked earlier. The force flag is tied again to the admin role and the received status, so
      // a switch left on has no effect once either no longer holds.
      await archivePurchase(id, {
        refund_source_type: refund > 0 ? destination!.type : null,
        refund_source_id: refund > 0 ? destination!.id : null,
        force_stock_adjustment: isAdmin && isReceived && forcesStock,
        // The cloud service may not know the field.
        ...(!isCloudService() && { seen_paid: refund }),
      })
    } catch (failure) {
      // Splits failures in two. One that mayClose accepts is told to the user, and the steps after
      // the catch still run; any other stops the archiving here.
      if (!mayClose(failure)) {
        // Something may have been paid since, which this dialog then has to ask about.
        refresh("purchases", "money", "stock")
        // Throwing again skips the cleanup, onArchived and the success toast, and leaves the
        // failure to store.save, which was given the error title.
        throw failure
      }
      await alertFailure(failure)
    }
    // Removed and not just marked stale, so that nothing opened later starts from the cached copy
    // of the purchase as it was before archiving.
    queryClient.removeQueries({ queryKey: PURCHASES_QUERY_KEYS.byId(id) })
    refresh("purchases", "money", "stock")
    onArchived()
    toast.fire({ icon: "success", title: `Compra ${purchase_number} archivada` })
  }
  // The button stays usable without a destination, and pressing it then reveals the error instead
  // of sending anything.
  const submit = () =>
    lacksDestination ? setDestinationAsked(true) : store.save(archive, "Error al archivar la compra")

  return (
    <DialogForm
      store={store}
      onSubmit={submit}
      submitLabel="Archivar compra"
      busyLabel="Archivando..."
      submitVariant="destructive"
    >
      <Alert variant="destructive">
        <AlertTitle>Estás por archivar la compra {purchase_number}.</AlertTitle>
        Esta acción no se puede deshacer.
      </Alert>
      {isReceived && <StockWarning lineCount={lines.length} />}
      {isReceived && isAdmin && (
        <ForcedAdjustment checked={forcesStock} disabled={store.isSaving} onChange={setForcesStock} />
      )}
      {refund > 0 && (
        <>
          <RefundBreakdown toSupplier={toSupplier} toCarrier={toCarrier} total={refund} />
          <div className="grid gap-1.5">
            <CashSourceSelector
              mode="income"
              label="Caja destino del reembolso"
              required
              placeholder="Selecciona una caja..."
              disabled={store.isSaving}
              error={
                isDestinationAsked && lacksDestination
                  ? "Debes seleccionar la caja a la que se reembolsará el dinero."
                  : undefined
              }
              value={destination}
              onChange={setDestination}
            />
            <p className="quiet text-xs">
              Se reembolsará {formatCurrency(refund)} a la caja seleccionada como ingreso.
            </p>
          </div>
        </>
      )}
    </DialogForm>
  )
}

/**
 * Counts purchase lines, not units: one line of 50 units takes the singular sentence.
 */
const StockWarning = ({ lineCount }: { lineCount: number }) => (
  <Alert variant="warning">
    <AlertTitle>La compra ya fue recibida — se revertirá el stock.</AlertTitle>
    {lineCount === 1
      ? "Se descontará del inventario la línea que ingresó al recibir."
      : `Se descontarán del inventario las ${lineCount} líneas que ingresaron al recibir.`}{" "}
    Si algún producto ya no tiene unidades suficientes, el archivado se bloqueará y deberás revisar el stock
    primero.
  </Alert>
)

/**
 * Holds no state of its own. The form owns the value and disables the switch while the request is
 * running.
 */
function ForcedAdjustment({
  checked,
  disabled,
  onChange,
}: {
  checked: boolean
  disabled: boolean
  onChange: (isOn: boolean) => void
}) {
  // Ties the explanation to the switch for screen readers. The switch's own id is a fixed string
  // that the label points to, so two of these must not be on the page at once.
  const hint = useId()
  return (
    <label htmlFor="force-stock-adjustment" className="forced-adjustment">
      <span>
        <strong>
          Forzar archivado sin validar inventario <Badge>Admin</Badge>
        </strong>
        <small id={hint}>
          Si algún producto no tiene stock suficiente, su inventario quedará en <b>0</b> en lugar de bloquear
          la operación. No se generará stock negativo. Útil para negocios que no llevan inventario.
        </small>
      </span>
      <Switch
        id="force-stock-adjustment"
        aria-label="Forzar archivado sin validar inventario"
        aria-describedby={hint}
        checked={checked}
        disabled={disabled}
        onCheckedChange={onChange}
        // The dialog opens here: a second Enter on the way to it would send the form, which can't be undone.
        onKeyDown={(event) => event.key === "Enter" && event.preventDefault()}
      />
    </label>
  )
}

/**
 * The two parts are listed just when both are above 0. With 40,000 to the supplier and nothing to
 * the carrier, a part would merely repeat the total, so the total stands alone.
 */
const RefundBreakdown = ({
  toSupplier,
  toCarrier,
  total,
}: Record<"toSupplier" | "toCarrier" | "total", number>) => (
  <section>
    <h3 className="font-semibold">Reembolso pendiente</h3>
    <dl className="amount-list">
      {toSupplier > 0 && toCarrier > 0 && (
        <>
          <RefundRow label="Abonos a la compra" amount={toSupplier} />
          <RefundRow label="Abonos al transportista" amount={toCarrier} />
        </>
      )}
      <RefundRow label="Total a reembolsar" amount={total} />
    </dl>
  </section>
)

const RefundRow = ({ label, amount }: { label: string; amount: number }) => (
  <div>
    <dt>{label}</dt>
    <dd className="money">{formatCurrency(amount)}</dd>
  </div>
)
