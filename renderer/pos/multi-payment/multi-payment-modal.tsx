/*
 * Draws the dialog that collects one ticket in several parts and hands the result to
 * `processPayment`. The parts live in the multi-payment store, the total and the customer in the
 * payment store; `useMultiPayment` reads both and works out a new `Split` on each render, so no
 * covered or remaining amount is stored that could go out of step. Adding or removing a part
 * changes the store, which redraws the dialog. The sale ends when the parts cover the total or
 * when the rest goes on credit, and both ways empty the store before the request is passed on.
 */
import { Check, X } from "lucide-react"
import { formatPesos } from "../../../common/formats/numbers.ts"
import { netOf } from "../../../common/sales/tender.ts"
import { FINAL_CONSUMER } from "../../../common/sales/ticket-view.ts"
import { paymentMethodOf } from "../../finance/payment/payment-methods.ts"
import { bridge } from "../../shell/bridge.ts"
import { Alert } from "../../shell/kit/alert.tsx"
import { Badge } from "../../shell/kit/badge.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { ProgressBar } from "../../shell/kit/figures/progress-bar.tsx"
import { RemoveButton } from "../../shell/kit/icon-button.tsx"
import { keepFocus } from "../../shell/kit/keyboard/focus.ts"
import { DialogDescription, DialogFooter, DialogHeader, DialogTitle } from "../../shell/kit/layers/dialog.tsx"
import { TillDialog } from "../../shell/kit/layers/till-dialog.tsx"
import { usePaymentBanks } from "../../shell/till-data/till-queries.ts"
import { type CheckoutRequest, type CheckoutTender, paidInFull } from "../checkout/checkout-request.ts"
import { useEnableCreditPayment } from "../checkout/payment-settings.ts"
import { usePaymentStore } from "../checkout/payment-store.ts"
import { usePOSContextOptional } from "../pos-context.tsx"
import { AddTenderForm } from "./add-tender-form.tsx"
import { useMultiPaymentStore } from "./multi-payment-store.ts"
import { describeSplit, type Split } from "./split.ts"

/**
 * Goes into the question on leaving as its detail, only in a restaurant and only while part of the
 * ticket is owed.
 */
const APART =
  "¿Alguien paga solo lo suyo? Edita el pedido, quita lo que pidió y, al guardarlo, toca «Cobrar aparte lo quitado»."

/** Parts that stand in the list look as if they were paid. */
async function mayLeave({ remaining, coveredAmount }: Split, isRestaurant: boolean) {
  // With nothing covered there is nothing to lose, so the dialog may close without a question.
  if (coveredAmount === 0) return true
  // Default and cancel are both button 0, "Seguir cobrando", so dismissing the question keeps the
  // parts. With 30 of 100 covered, the text names the 70 that are missing and the 30 that would go
  // unrecorded; with nothing owed, it points to the button that ends the sale.
  const { response } = await bridge().dialog.show({
    type: "question",
    title: "Todavía no se ha cobrado nada",
    message:
      remaining > 0
        ? `Faltan ${formatPesos(remaining)} para finalizar la venta. Si sales, los ${formatPesos(coveredAmount)} no quedan registrados.`
        : "Para cobrar, toca «Finalizar venta». Si sales, los abonos no quedan registrados.",
    ...(isRestaurant && remaining > 0 && { detail: APART }),
    buttons: ["Seguir cobrando", "Salir sin cobrar"],
    defaultId: 0,
    cancelId: 0,
  })
  // Index 1 is "Salir sin cobrar", so this number and the order of `buttons` must change together.
  return response === 1
}

type ProcessPayment = (checkout: CheckoutRequest) => Promise<void>

function useMultiPayment(processPayment: ProcessPayment) {
  // Read without a selector: each change to the list renders again, and the split below is made
  // from the new parts.
  const { is_open, tenders, addTender, removeTender, reset } = useMultiPaymentStore()
  const { ticket_total: total, customer_name: customer, customer_advance_balance } = usePaymentStore()
  const ticket = {
    total,
    hasCustomer: customer !== null,
    advanceBalance: customer_advance_balance,
    allowsCredit: useEnableCreditPayment().enabled,
  }
  const split = describeSplit(ticket, tenders, usePaymentBanks().banks)
  // Outside a till there is no context; the value is then undefined and the sale is treated as not
  // a restaurant's.
  const isRestaurant = usePOSContextOptional()?.mode === "restaurant"

  /** The dialog closes first, so that nothing is added to a list that is on its way. */
  const finish = (checkout: CheckoutRequest) => {
    reset()
    processPayment(checkout)
  }
  return {
    is_open,
    tenders,
    total,
    customer,
    split,
    addTender,
    removeTender,
    // Serves both the dialog's own closing and the "Cancelar" button. The parts stay in the store
    // while the question is open, and go only once the answer is to leave.
    cancel: async () => {
      if (await mayLeave(split, isRestaurant)) reset()
    },
    // The request is built from this render's `tenders` before `finish` runs, so emptying the
    // store can't take the parts out of it.
    finalizeCovered: () => finish(paidInFull(tenders)),
    // The parts collected so far go along, and the whole rest becomes the debt: with 30 of 100
    // covered, `creditAmount` is 70. Nothing is checked here; the split that the form receives
    // says in `canUseCredit` whether credit is possible.
    finalizeWithCredit: () =>
      finish({ tenders, isCredit: true, creditAmount: split.remaining, dueDate: null }),
  }
}

/** Collects one ticket in several parts; it lies over the checkout, which gave it the first. */
export function MultiPaymentModal({
  processPayment,
  onChooseCustomer,
}: {
  processPayment: ProcessPayment
  onChooseCustomer(onChosen: () => void): void
}) {
  const { is_open, tenders, total, customer, split, ...payment } = useMultiPayment(processPayment)
  // This return must stay below the hook, since React needs the same hooks on each render, open or
  // closed.
  if (!is_open) return null
  const { isFullyCovered } = split
  // The finish button's `key` changes with `isFullyCovered`, so React mounts a new button when the
  // ticket becomes covered, and `autoFocus`, which acts on mounting, moves the focus there. A
  // click by keyboard has `detail` 0 and a first tap 1, so both end the sale; the second tap of a
  // double tap has 2 and is dropped. Removing a part from a covered ticket brings the form back.
  return (
    <TillDialog
      className="checkout split"
      onMouseDown={keepFocus}
      onClose={payment.cancel}
      onOpenAutoFocus={(event) => event.preventDefault()}
      // Its parts were typed, and would be lost.
      onPointerDownOutside={(event) => event.preventDefault()}
    >
      <DialogHeader>
        <span className="till-eyebrow">Pago dividido</span>
        <DialogTitle>Pagos múltiples</DialogTitle>
        <DialogDescription>{customer ?? FINAL_CONSUMER}</DialogDescription>
      </DialogHeader>
      <PaymentProgress total={total} split={split} />
      <section className="field">
        <h3 className="till-heading">Abonos {tenders.length > 0 && <Badge>{tenders.length}</Badge>}</h3>
        <TenderList tenders={tenders} onRemove={payment.removeTender} />
      </section>
      {isFullyCovered ? (
        <Alert variant="success">Total cubierto. Listo para finalizar la venta.</Alert>
      ) : (
        <AddTenderForm
          split={split}
          onAdd={payment.addTender}
          onCredit={payment.finalizeWithCredit}
          onChooseCustomer={onChooseCustomer}
        />
      )}
      <DialogFooter>
        {!isFullyCovered && (
          <span className="is-due my-auto mr-auto">Faltan {formatPesos(split.remaining)}</span>
        )}
        <Button variant="outline" size="lg" tabIndex={-1} onClick={payment.cancel}>
          Cancelar
        </Button>
        <Button
          key={String(isFullyCovered)}
          autoFocus={isFullyCovered}
          variant={isFullyCovered ? "success" : "outline"}
          size="lg"
          disabled={!isFullyCovered}
          // It comes to where "Agregar" was: the second half of a double tap there must not end the sale.
          onClick={({ detail }) => detail > 1 || payment.finalizeCovered()}
        >
          <Check aria-hidden />
          Finalizar venta
        </Button>
      </DialogFooter>
    </TillDialog>
  )
}

function PaymentProgress({ total, split }: { total: number; split: Split }) {
  const { coveredAmount, remaining, isFullyCovered } = split
  // A total of 0 would divide by zero, and parts above the total would overfill the bar. 30 of 100
  // gives 0.3, shown as 30%. Whether the ticket is covered is never read from this share: 99.6 of
  // 100 rounds to 100% in the text while 0.4 is still owed.
  const share = total > 0 ? Math.min(coveredAmount / total, 1) : 0
  return (
    <section className="split-progress display dark">
      <dl>
        <div>
          <dt>Total del ticket</dt>
          <dd>{formatPesos(total)}</dd>
        </div>
        <div className="text-right">
          <dt>{isFullyCovered ? "Cubierto" : "Restante"}</dt>
          <dd className={isFullyCovered ? "is-good" : "is-due"}>
            {formatPesos(isFullyCovered ? coveredAmount : remaining)}
          </dd>
        </div>
      </dl>
      <ProgressBar thin value={share} ariaLabel="Parte cubierta del ticket" />
      <p>
        <span>{Math.round(share * 100)}% cubierto</span>
        <span className="money">
          {formatPesos(coveredAmount)} / {formatPesos(total)}
        </span>
      </p>
    </section>
  )
}

function TenderList({ tenders, onRemove }: { tenders: CheckoutTender[]; onRemove(id: string): void }) {
  // The dialog opens with one part, but that one can be removed too, so an empty list is an
  // ordinary state.
  if (tenders.length === 0) return <p className="recap quiet">Sin abonos. Agrega un método de pago abajo.</p>
  return (
    <ul className="tenders">
      {tenders.map((tender) => {
        const { name, icon: Icon } = paymentMethodOf(tender.payment_method)
        // The bank's name goes before the method's, so that transfers to different banks can be
        // told apart. Change is shown beside it and only when there is some.
        return (
          <li key={tender.id}>
            <Icon aria-hidden />
            <span className="cut flex-1">
              {tender.bank_name ?? name}
              {tender.change_amount > 0 && <small>Vuelto {formatPesos(tender.change_amount)}</small>}
            </span>
            <b className="money">{formatPesos(netOf(tender))}</b>
            <RemoveButton icon={X} label="Quitar abono" tabIndex={-1} onClick={() => onRemove(tender.id)} />
          </li>
        )
      })}
    </ul>
  )
}
