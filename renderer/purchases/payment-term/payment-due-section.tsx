/*
 * Shows the payment term of a stored purchase as a card and lets it be set, changed or removed in
 * a dialog. The card's button opens the form store with the purchase's id; the dialog then reads
 * the purchase by that id, and turns its stored instant into a day for the form. Saving sends the
 * day, and the purchase that comes back goes to `purchaseChanged`, which puts it in the query
 * cache and refreshes the purchases.
 */
import { Pencil, Plus } from "lucide-react"
import { useController } from "react-hook-form"
import { z } from "zod"
import { capitalize } from "../../../common/formats/date-time.ts"
import {
  dueKeyFromInstant,
  formatDueLong,
  getPaymentDueStatus,
} from "../../../common/purchasing/payment-due.ts"
import type { PurchaseView } from "../../../common/purchasing/purchases.ts"
import { type FormStore, useFormStore } from "../../shell/forms/form-store.ts"
import { RecordDialog } from "../../shell/forms/record-dialog.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { useIsCloudMode } from "../../shell/profile/app-mode.ts"
import { tableBalanceOf } from "../purchase-balances.ts"
import { purchaseChanged } from "../purchase-changed.ts"
import { getPurchaseById, updatePurchasePaymentDue } from "../purchase-service.ts"
import { DUE_LOOKS, PaymentDueBadge } from "./payment-due-badge.tsx"
import { PaymentDueField } from "./payment-due-field.tsx"

interface PaymentDueSectionProps {
  purchase: PurchaseView
}

/** The payment term of a stored purchase. Only the cloud service keeps one, so elsewhere there is no such card. */
export const PaymentDueSection = (section: PaymentDueSectionProps) =>
  useIsCloudMode() && <DueSection {...section} />

function DueSection({ purchase }: PaymentDueSectionProps) {
  // One store serves the button and the dialog: `openEdit` sets the id that the dialog reads and
  // saves by.
  const editing = useFormStore()
  // A purchase without a credit counts as owed in full here: with a total of 500 and no credit the
  // balance is 500, while a credit with balance 0 gives 0.
  const balance = tableBalanceOf(purchase)
  const status = getPaymentDueStatus(purchase.payment_due_at, balance)
  const { icon: Icon, tone } = DUE_LOOKS[status.tone]
  const hasTerm = status.due_key !== null
  // A purchase with nothing left to pay can't be given a term, but one it already has can still be
  // changed or removed. A deleted purchase allows neither.
  const canEdit = !purchase.is_deleted && (balance > 0 || hasTerm)
  return (
    <section aria-label="Plazo de pago" className="panel flex-row flex-wrap items-center gap-3 px-3 py-2">
      <span className={`tile ${tone}`}>
        <Icon aria-hidden />
      </span>
      <div className="min-w-0 flex-1">
        <h3 className="quiet text-xs">Plazo de pago</h3>
        <p className="font-semibold">
          {status.due_key ? (
            <>
              {capitalize(formatDueLong(status.due_key))}{" "}
              <span className="whitespace-nowrap">· 11:59 p. m.</span>
            </>
          ) : (
            "Sin fecha límite"
          )}
        </p>
      </div>
      <PaymentDueBadge status={status} />
      {canEdit && (
        <Button
          variant="outline"
          size="sm"
          aria-label={`${hasTerm ? "Cambiar" : "Asignar"} plazo de pago`}
          onClick={() => editing.openEdit(purchase.id)}
        >
          {hasTerm ? <Pencil aria-hidden /> : <Plus aria-hidden />}
          {hasTerm ? "Cambiar" : "Asignar"}
        </Button>
      )}
      <EditPaymentDueDialog store={editing} />
    </section>
  )
}

/**
 * Null has to pass, since it is how a term is removed.
 */
const termSchema = z.object({ day: z.string().nullable() })
/**
 * Reduces the stored instant to a day, the unit the field works in. The dialog compares the same
 * result with the form's day, so saving is possible only once the day differs from the stored one.
 */
const toValues = (purchase?: PurchaseView) => ({ day: dueKeyFromInstant(purchase?.payment_due_at) })

/** Opened with `openEdit` and the id of the purchase. */
const EditPaymentDueDialog = ({ store }: { store: FormStore }) => (
  <RecordDialog
    store={store}
    title="Plazo de pago"
    description="Vence a las 11:59 p. m. del día elegido. No cambia totales ni inventario."
    read={getPurchaseById}
    unread={{ title: "Plazo de pago", text: "No se pudo cargar la compra." }}
    schema={termSchema}
    toValues={toValues}
    save={async ({ day }) => purchaseChanged(await updatePurchasePaymentDue(store.editId!, day))}
    failed="No se pudo guardar el plazo de pago"
    submitLabel="Guardar plazo"
    busyLabel="Guardando…"
    canSubmit={({ day }, purchase) => day !== toValues(purchase).day}
  >
    {(purchase) => (
      <>
        <p className="text-sm">
          Compra <b>{purchase?.purchase_number}</b>
        </p>
        <DayField isSaving={store.isSaving} />
      </>
    )}
  </RecordDialog>
)

/**
 * Takes no control as a prop: `useController` finds the form through context, so this must be
 * rendered inside the dialog's form.
 */
function DayField({ isSaving }: { isSaving: boolean }) {
  const { field } = useController({ name: "day" })
  // The focus goes to whichever segment is active when the dialog opens. The field is locked while
  // a save is under way.
  return <PaymentDueField value={field.value} onChange={field.onChange} disabled={isSaving} autoFocus />
}
