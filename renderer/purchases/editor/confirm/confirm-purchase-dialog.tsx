import { ShoppingBag } from "lucide-react"
import { formatCurrency } from "../../../../common/formats/numbers.ts"
import { FormButtons } from "../../../shell/forms/form-dialog.tsx"
import { Alert } from "../../../shell/kit/alert.tsx"
import { Cut } from "../../../shell/kit/cut.tsx"
import { Field } from "../../../shell/kit/fields/field.tsx"
import { Textarea } from "../../../shell/kit/fields/input.tsx"
import { KeyHints } from "../../../shell/kit/keyboard/key-hints.tsx"
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogTitle,
} from "../../../shell/kit/layers/dialog.tsx"
import { PaymentDueField } from "../../payment-term/payment-due-field.tsx"
import { usePurchaseStore, usePurchaseTotals } from "../purchase-store.ts"

const NOTES_MAX_LENGTH = 500

export interface ConfirmationProps {
  open: boolean
  isSaving: boolean
  /** Why the last try failed. */
  error: string | null
  onCancel(): void
}

/** The last look at a new purchase. Enter saves it. */
export const ConfirmPurchaseDialog = ({
  onConfirm,
  ...confirmation
}: ConfirmationProps & { onConfirm(): void }) => (
  <Dialog open={confirmation.open} onOpenChange={() => confirmation.isSaving || confirmation.onCancel()}>
    <DialogContent>
      <div className="flex items-center gap-3 pr-8">
        <span className="tile info lg">
          <ShoppingBag aria-hidden />
        </span>
        <div>
          <p className="quiet text-xs">Confirmar compra</p>
          <DialogTitle>¿Guardamos esta compra?</DialogTitle>
          <DialogDescription>
            Se registrará la deuda con el proveedor por el total. Después no se puede cambiar de proveedor.
          </DialogDescription>
        </div>
      </div>
      <form
        onSubmit={(event) => {
          event.preventDefault()
          if (!confirmation.isSaving) onConfirm()
        }}
      >
        <Summary />
        <TermAndNotes isSaving={confirmation.isSaving} />
        {confirmation.error && <Alert variant="destructive">{confirmation.error}</Alert>}
        <DialogFooter className="items-center">
          <div className="mr-auto max-sm:hidden">
            <KeyHints hints={{ Enter: "para guardar" }} />
          </div>
          <FormButtons
            store={{ isSaving: confirmation.isSaving, close: confirmation.onCancel }}
            submitLabel="Confirmar y guardar"
            busyLabel="Guardando…"
            autoFocus
          />
        </DialogFooter>
      </form>
    </DialogContent>
  </Dialog>
)

function Summary() {
  const supplier = usePurchaseStore((state) => state.supplier?.legal_name) ?? "—"
  const { lineCount, subtotal, ivaTotal, total } = usePurchaseTotals()
  return (
    <section
      aria-label="Resumen de la compra"
      className="grid grid-cols-1 gap-3 rounded-md bg-muted px-4 py-3"
    >
      <div className="flex items-end justify-between gap-4">
        <div className="min-w-0">
          <p className="quiet text-xs">Proveedor</p>
          <Cut as="p" className="font-semibold" text={supplier} />
        </div>
        <div className="flex-none text-right">
          <p className="quiet text-xs">Total a pagar</p>
          <p className="money font-bold font-figures text-2xl">{formatCurrency(total)}</p>
        </div>
      </div>
      <dl className="grid grid-cols-3 gap-3 text-sm">
        <Figure label="Productos" value={lineCount} />
        <Figure label="Subtotal" value={formatCurrency(subtotal)} />
        <Figure label="IVA" value={formatCurrency(ivaTotal)} />
      </dl>
    </section>
  )
}

const Figure = ({ label, value }: { label: string; value: number | string }) => (
  <div>
    <dt className="quiet text-xs">{label}</dt>
    <dd className="money font-semibold">{value}</dd>
  </div>
)

function TermAndNotes({ isSaving }: { isSaving: boolean }) {
  const notes = usePurchaseStore((state) => state.notes)
  const paymentDueDate = usePurchaseStore((state) => state.paymentDueDate)
  const { setNotes, setPaymentDueDate } = usePurchaseStore.getState()
  return (
    <>
      <PaymentDueField value={paymentDueDate} onChange={setPaymentDueDate} disabled={isSaving} />
      <Field
        label={
          <span className="flex items-baseline justify-between">
            Observaciones
            <small className="quiet font-normal text-xs">
              {notes ? `${notes.length}/${NOTES_MAX_LENGTH}` : "Opcional"}
            </small>
          </span>
        }
      >
        <Textarea
          rows={2}
          placeholder="Notas internas para esta compra…"
          maxLength={NOTES_MAX_LENGTH}
          value={notes}
          onChange={(event) => setNotes(event.target.value)}
          disabled={isSaving}
        />
      </Field>
    </>
  )
}
