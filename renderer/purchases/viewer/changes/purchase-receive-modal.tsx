/*
 * Marks a purchase as received, with the name of the receiver and the day the goods arrived. The
 * form sends the receipt, passes the updated purchase on, and then checks whether something is now
 * sold below cost. Depending on the answer it ends in a plain confirmation or hands its warnings
 * up to the outer component, which shows them in a second dialog.
 */
import { useState } from "react"
import type { PurchaseView } from "../../../../common/purchasing/purchases.ts"
import { bridge } from "../../../shell/bridge.ts"
import { alertFailure } from "../../../shell/forms/alert-failure.ts"
import { DialogForm, FormDialog } from "../../../shell/forms/form-dialog.tsx"
import type { DialogState } from "../../../shell/forms/form-store.ts"
import { DayField } from "../../../shell/kit/fields/day-input.tsx"
import { Field } from "../../../shell/kit/fields/field.tsx"
import { Input } from "../../../shell/kit/fields/input.tsx"
import { refresh } from "../../../shell/operations/refresh.ts"
import { purchaseChanged } from "../../purchase-changed.ts"
import { receivePurchaseWithWarnings } from "../../purchase-service.ts"
import { describeSoldBelowCost } from "../../sold-below-cost.ts"
import { PurchaseReceiveWarningsModal, type ReceiveWarnings } from "./purchase-receive-warnings-modal.tsx"

interface ReceiveProps {
  store: DialogState
  purchase: PurchaseView
}

/** Takes a purchase's goods into stock, and tells which presentations could not follow the new cost. */
export function PurchaseReceiveModal({ store, purchase }: ReceiveProps) {
  // Kept outside the form, because the warnings are shown in a dialog next to the form's own and
  // must not depend on the form staying mounted. An empty list means that there is nothing to
  // show.
  const [warnings, setWarnings] = useState<ReceiveWarnings>({ skippedChildren: [] })
  return (
    <>
      <FormDialog
        store={store}
        title={`Recibir compra — ${purchase.purchase_number}`}
        description="Registra quién recibió el pedido y la fecha real de recepción. Al confirmar, las cantidades se cargan al inventario. Si faltó o cambió algo, corrígelo antes con «Editar»."
      >
        <ReceiveForm store={store} purchase={purchase} onWarned={setWarnings} />
      </FormDialog>
      <PurchaseReceiveWarningsModal {...warnings} onClose={() => setWarnings({ skippedChildren: [] })} />
    </>
  )
}

/** The day on this machine's own calendar. */
const todayInputValue = () => Temporal.Now.plainDateISO().toString()

/**
 * Turns a calendar day into an instant at noon in this machine's zone. At five hours behind UTC,
 * 2026-05-14 becomes 2026-05-14T17:00:00.000Z. Noon leaves room on both sides, so a reader in a
 * zone a few hours away still sees the same day, which midnight would not ensure.
 */
const noonOf = (day: string) =>
  new Date(
    Temporal.PlainDate.from(day).toZonedDateTime({
      timeZone: Temporal.Now.timeZoneId(),
      plainTime: "12:00",
    }).epochMilliseconds,
  ).toISOString()

function ReceiveForm({
  store,
  purchase: { id },
  onWarned,
}: ReceiveProps & { onWarned: (warnings: ReceiveWarnings) => void }) {
  const [receivedBy, setReceivedBy] = useState("")
  // Passed as a function, so today is worked out for the first render and a later choice is left
  // alone.
  const [receivedAt, setReceivedAt] = useState(todayInputValue)
  const received_by = receivedBy.trim()
  // Both are year-month-day strings, whose text order is also their date order: "2026-05-15" is
  // ahead of "2026-05-14". An empty day is not ahead and is covered by the missing message
  // instead.
  const isAhead = receivedAt > todayInputValue()

  const receive = async () => {
    try {
      // Built inside the try, because noonOf throws on a day it cannot parse and the user should
      // then get the same alert as for a failed request.
      const receipt = { received_by, received_at: noonOf(receivedAt) }
      const { purchase, warnings } = await receivePurchaseWithWarnings(id, receipt)
      // Comes before the cost check, so the rest of the app learns of the received goods without
      // waiting for it.
      purchaseChanged(purchase, "stock")
      const skippedChildren = warnings?.skipped_children ?? []
      const belowCost = await describeSoldBelowCost(purchase)
      // Skipped presentations need the list dialog, which carries the below-cost text along.
      // Otherwise that text joins the plain confirmation.
      if (skippedChildren.length > 0) onWarned({ skippedChildren, belowCost })
      else {
        const text = "La compra fue marcada como recibida y la mercancía se cargó al inventario."
        // Filtering drops a missing below-cost text, so the message does not end in blank lines.
        await bridge().dialog.alert([text, belowCost].filter(Boolean).join("\n\n"), "info", "Compra recibida")
      }
      return true
    } catch (failure) {
      refresh("purchases", "stock")
      return alertFailure(failure, "No se pudo recibir la compra")
    }
  }

  return (
    <DialogForm
      store={store}
      onSubmit={() => store.save(receive, "")}
      submitLabel="Confirmar recepción"
      busyLabel="Confirmando..."
      canSubmit={!isAhead}
      missing={received_by === "" ? "Escribe quién recibe" : receivedAt === "" && "Elige la fecha"}
    >
      <Field label="Persona que recibe" required>
        <Input
          autoFocus
          placeholder="Nombre completo del receptor"
          value={receivedBy}
          onChange={({ target }) => setReceivedBy(target.value)}
        />
      </Field>
      <Field
        label="Fecha de recepción"
        required
        hint="Si la compra llegó otro día, ajusta aquí la fecha real de recepción."
        error={isAhead && "La fecha de recepción no puede ser futura."}
      >
        <DayField max={todayInputValue()} value={receivedAt} onDayChange={setReceivedAt} />
      </Field>
    </DialogForm>
  )
}
