import { useQuery } from "@tanstack/react-query"
import { Check } from "lucide-react"
import { useEffect, useState } from "react"
import { businessToday } from "../../../common/business-day.ts"
import { formatPesos } from "../../../common/formats/numbers.ts"
import type { PosPaymentBank } from "../../../common/treasury/till-data.ts"
import {
  AmountBox,
  BankSelect,
  PaymentAmountInput,
  PaymentMethodCards,
} from "../../finance/payment/payment-fields.tsx"
import {
  getVisiblePaymentMethods,
  isPaymentMethodDisabled,
  type PaymentMethodCode,
  paymentMethodOf,
} from "../../finance/payment/payment-methods.ts"
import { Alert, AlertTitle } from "../../shell/kit/alert.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { DayField } from "../../shell/kit/fields/day-input.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import { keepFocus } from "../../shell/kit/keyboard/focus.ts"
import { DialogDescription, DialogFooter, DialogHeader, DialogTitle } from "../../shell/kit/layers/dialog.tsx"
import { TillDialog } from "../../shell/kit/layers/till-dialog.tsx"
import { usePermissions } from "../../shell/profile/permissions.ts"
import { catchUpWithShop } from "../../shell/till-data/shop-news.ts"
import { POS_CUSTOMERS_QUERY, usePaymentBanks } from "../../shell/till-data/till-queries.ts"
import { formatDay } from "../../tickets/ticket-dates.ts"
import { MultiPaymentModal } from "../multi-payment/multi-payment-modal.tsx"
import { type CheckoutSubmission, useCheckoutSubmission } from "./checkout-submission.ts"
import { type PaymentForm, usePaymentForm } from "./payment-form.ts"
import { useEnableCreditPayment, useEnableThirdPartyLoan } from "./payment-settings.ts"
import { usePaymentStore } from "./payment-store.ts"
import { LoanSummary, PaymentSummary } from "./payment-summary.tsx"

/** The checkout. A screen that collects mounts it once, beside `PostActionDialog`, and opens it through its store. */
export function PaymentModal() {
  const ticketId = usePaymentStore((store) => (store.is_payment_modal_open ? store.selected_ticket_id : null))
  const submission = useCheckoutSubmission()
  const { banks } = usePaymentBanks()
  const methods = getVisiblePaymentMethods({
    hasAdvance: usePaymentStore((store) => store.customer_advance_balance > 0),
    enableCreditPayment: useEnableCreditPayment().enabled,
    enableThirdPartyLoan: useEnableThirdPartyLoan().enabled,
    isOwner: usePermissions().userType === "owner",
  })
  if (ticketId === null) return null
  return (
    <>
      <Checkout key={ticketId} methods={methods} banks={banks} submission={submission} />
      <MultiPaymentModal processPayment={submission.processPayment} />
    </>
  )
}

/** The office may have taken or spent an advance since the order was saved. */
function useAdvanceOfToday() {
  const [openedAt] = useState(Date.now)
  const id = usePaymentStore((store) => store.customer_id)
  const { data, dataUpdatedAt } = useQuery({ ...POS_CUSTOMERS_QUERY, enabled: id !== null })
  const customer = dataUpdatedAt > openedAt ? data?.find((each) => each.id === id) : undefined
  const advance = customer?.advance_balance
  useEffect(() => {
    if (advance !== undefined) usePaymentStore.setState({ customer_advance_balance: advance })
  }, [advance])
}

const SUBMIT_LABELS: Partial<Record<PaymentMethodCode, string>> = {
  LOAN: "Registrar Préstamo",
  CREDIT: "Registrar Crédito",
}

function Checkout({
  methods,
  banks,
  submission,
}: {
  methods: PaymentMethodCode[]
  banks: PosPaymentBank[]
  submission: CheckoutSubmission
}) {
  const store = usePaymentStore()
  const { payment_method: method, ticket_total: total, customer_name: customer } = store
  const form = usePaymentForm(methods, banks, submission)
  useAdvanceOfToday()
  useEffect(() => catchUpWithShop("customers", "banks", "settings"), [])
  const allowsCredit = customer !== null && methods.includes("CREDIT")
  const lacksBank = method === "TRANSFER" && !form.bank
  const advance = store.customer_advance_balance
  const shortfall = <b className="money">{formatPesos(form.credit_amount)}</b>

  return (
    <TillDialog
      ref={form.contentRef}
      className="checkout"
      onMouseDown={keepFocus}
      onClose={store.closePaymentModal}
      onKeyDownCapture={form.handleKeyDown}
      onOpenAutoFocus={(event) => {
        event.preventDefault()
        form.focusMethodField()
      }}
    >
      <DialogHeader>
        <DialogTitle>
          {store.is_loan_conversion ? "Convertir Préstamo en Venta" : "Cobrar Pedido"}
        </DialogTitle>
        <DialogDescription>
          Seleccione el método de pago y el monto a cobrar (Tab para cambiar método)
        </DialogDescription>
      </DialogHeader>
      <div className="to-pay display">
        <span>{store.ticket_number ? `Ticket ${store.ticket_number}` : "Total del Ticket"}</span>
        <b className="money">{formatPesos(total)}</b>
      </div>
      <div className="field">
        <span className="label">Método de Pago</span>
        <PaymentMethodCards
          codes={methods}
          chosen={method}
          isDisabled={(code) => isPaymentMethodDisabled(code, customer !== null)}
          disabledMessage="Requiere cliente asignado a la factura: edita el pedido en Tickets"
          onChoose={form.handleMethodSelect}
          onStay={form.focusMethodField}
        />
      </div>
      {form.isWithdrawn ? (
        <Alert variant="warning">
          «{paymentMethodOf(method).name}» ya no está disponible. Elige otro método de pago.
        </Alert>
      ) : (
        <MethodFields form={form} banks={banks} />
      )}
      {form.show_partial_payment_warning && (
        <Alert variant="warning">
          {allowsCredit ? (
            <>
              Está pagando parcialmente el ticket. El saldo pendiente de {shortfall} se registrará como
              crédito.{" "}
              <strong>
                Para eso pulsa «Procesar Pago» y después «Crédito»
                {method !== "ADVANCE" &&
                  advance > 0 &&
                  `; para usar su anticipo de ${formatPesos(advance)}, «Anticipo»`}
                .
              </strong>
            </>
          ) : (
            <>Faltan {shortfall}.</>
          )}
        </Alert>
      )}
      {method === "LOAN" ? (
        <LoanSummary ticketTotal={total} customerName={customer} />
      ) : (
        <PaymentSummary
          ticketTotal={total}
          customerName={customer}
          paymentAmount={store.payment_amount}
          changeAmount={form.change_amount}
          creditAmount={form.credit_amount}
          allowsCredit={allowsCredit}
          lacksBank={lacksBank}
          // Enter takes cash or leaves a debt, and the advance could be spent again. Of a part payment, the notice above
          // says more.
          unusedAdvance={
            (method === "CASH" || method === "CREDIT") && !form.show_partial_payment_warning ? advance : 0
          }
        />
      )}
      <DialogFooter>
        <Button variant="outline" size="lg" tabIndex={-1} onClick={store.closePaymentModal}>
          Cancelar
        </Button>
        <Button
          variant="success"
          size="lg"
          tabIndex={-1}
          disabled={form.is_submitting || form.isWithdrawn || lacksBank}
          onClick={form.handleSubmit}
        >
          <Check aria-hidden />
          {form.is_submitting ? "Procesando…" : (SUBMIT_LABELS[method] ?? "Procesar Pago")}
        </Button>
      </DialogFooter>
    </TillDialog>
  )
}

function MethodFields({ form, banks }: { form: PaymentForm; banks: PosPaymentBank[] }) {
  const { payment_method: method, payment_amount, ticket_total, customer_advance_balance } = usePaymentStore()
  const { fields, errors } = form

  if (method === "LOAN") {
    return (
      <div className="field">
        <span className="label">Préstamo de mercancía</span>
        <Alert>
          <AlertTitle>No genera cobro</AlertTitle>
          Se entrega la mercancía al tercero y se descuenta del inventario. No mueve caja, no registra crédito
          y no cuenta como venta en los informes.
        </Alert>
      </div>
    )
  }
  if (method === "CREDIT") {
    return (
      <div className="pair">
        <Field
          label="Fecha de Vencimiento"
          // In words too: a browser without Spanish puts the month first.
          hint={form.isDueDateValid && `Vence el ${formatDay(form.dueDate)}`}
          error={errors.due_date}
        >
          <DayField
            ref={fields.due_date}
            className="till-field"
            min={businessToday()}
            value={form.dueDate}
            onDayChange={form.handleDueDateChange}
          />
        </Field>
      </div>
    )
  }
  return (
    <div className="pair">
      {method === "TRANSFER" && (
        <Field label="Banco de destino" error={errors.bank_id}>
          <BankSelect
            ref={fields.bank_id}
            banks={banks}
            value={form.bank}
            onChange={form.handleBankChange}
            onPicked={form.focusMethodField}
          />
        </Field>
      )}
      <Field label="Monto a pagar" error={errors.payment_amount}>
        <PaymentAmountInput
          ref={fields.payment_amount}
          value={payment_amount}
          owed={ticket_total}
          onChange={form.handleAmountChange}
        />
      </Field>
      {method === "ADVANCE" && (
        <AmountBox label="Saldo a favor disponible" amount={customer_advance_balance} />
      )}
      <div role="status" className="contents">
        {form.change_amount > 0 && <AmountBox label="Devolución al cliente" amount={form.change_amount} />}
      </div>
    </div>
  )
}
