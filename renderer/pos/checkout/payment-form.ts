import { type KeyboardEvent, useLayoutEffect, useRef, useState } from "react"
import { z } from "zod"
import { businessToday, type DayText } from "../../../common/business-day.ts"
import type { PosPaymentBank } from "../../../common/treasury/till-data.ts"
import { isPaymentMethodDisabled, type PaymentMethodCode } from "../../finance/payment/payment-methods.ts"
import { focusField } from "../../shell/kit/keyboard/focus.ts"
import { DOUBLE_PRESS_MS } from "../../shell/kit/layers/stray-clicks.ts"
import { useMultiPaymentStore } from "../multi-payment/multi-payment-store.ts"
import { buildCurrentTender, excessOver, paidInFull, routeSubmit } from "./checkout-request.ts"
import { type CheckoutSubmission, useIsSubmitting } from "./checkout-submission.ts"
import { usualDueDate } from "./payment-request.ts"
import { usePaymentStore } from "./payment-store.ts"

const needsAmount = (method: PaymentMethodCode) => method !== "CREDIT" && method !== "LOAN"

/** The rules stand in the order in which their fields get the focus. */
const paymentSchema = z
  .custom<{ method: PaymentMethodCode; amount: number; bank?: PosPaymentBank; dueDate: DayText }>()
  .refine(({ method, bank }) => method !== "TRANSFER" || bank, {
    path: ["bank_id"],
    error: "Selecciona el banco que recibe la transferencia",
  })
  .refine(({ method, amount }) => !needsAmount(method) || amount > 0, {
    path: ["payment_amount"],
    error: "El monto debe ser mayor a cero",
  })
  .refine(
    ({ method, dueDate }) => method !== "CREDIT" || (dueDate.length === 10 && dueDate >= businessToday()),
    {
      path: ["due_date"],
      error: "Elige una fecha de vencimiento de hoy en adelante",
    },
  )

type FieldName = "bank_id" | "payment_amount" | "due_date"

/**
 * Whether an Enter comes before the cashier can have seen what it would accept: the key that brought her here was
 * pressed twice. Whoever has typed something since knows where she is. `seen` is what she must have seen.
 */
function useUnseen(...seen: unknown[]) {
  const last = useRef({ changedAt: 0, hasTyped: false })
  useLayoutEffect(() => {
    last.current = { changedAt: performance.now(), hasTyped: false }
  }, seen)
  return ({ key, timeStamp }: KeyboardEvent) => {
    if (key !== "Enter") last.current.hasTyped = true
    return !last.current.hasTyped && timeStamp - last.current.changedAt < DOUBLE_PRESS_MS
  }
}

/** The values, figures and keys of one opening of the checkout. */
export function usePaymentForm(
  visibleMethods: PaymentMethodCode[],
  banks: readonly PosPaymentBank[],
  submission: CheckoutSubmission,
) {
  const store = usePaymentStore()
  const { payment_method: method, payment_amount: amount, ticket_total: total } = store
  const [chosenBank, setBank] = useState<PosPaymentBank>()
  // If the chosen bank was taken off the till meanwhile, the cashier chooses again.
  const bank = banks.find(({ id }) => id === chosenBank?.id)
  /** What the cashier typed. It stays when she chooses another method; 0 leaves each to propose its own amount. */
  const [typed, setTyped] = useState(0)
  const [dueDate, setDueDate] = useState(usualDueDate)
  const [wasSubmitted, setWasSubmitted] = useState(false)
  const is_submitting = useIsSubmitting(store.selected_ticket_id)
  const isSplitting = useMultiPaymentStore((multi) => multi.is_open)
  /** Switched off under the cashier's hands. To go on with another method is for her to say. */
  const isWithdrawn = !visibleMethods.includes(method)

  const contentRef = useRef<HTMLDivElement>(null)
  const fields = {
    bank_id: useRef<HTMLButtonElement>(null),
    payment_amount: useRef<HTMLInputElement>(null),
    due_date: useRef<HTMLInputElement>(null),
  }

  /** Without a field the dialog itself takes the focus, so that its keys go on working. */
  const focusMethodField = () => {
    const name =
      method === "CREDIT" ? "due_date" : method === "TRANSFER" && !bank ? "bank_id" : "payment_amount"
    focusField(fields[name].current ?? contentRef.current)
  }
  useLayoutEffect(() => {
    if (!isSplitting) focusMethodField()
  }, [method, bank, isSplitting])

  const proposalOf = (code: PaymentMethodCode) =>
    code === "ADVANCE" ? Math.min(store.customer_advance_balance, total) : total
  /** Only cash can be overpaid: nobody gives change for a transfer or an advance. */
  const mostOf = (code: PaymentMethodCode) =>
    code === "TRANSFER" || code === "ADVANCE" ? proposalOf(code) : Number.POSITIVE_INFINITY
  const most = mostOf(method)
  const issues = paymentSchema.safeParse({ method, amount, bank, dueDate }).error?.issues ?? []
  const errors: Partial<Record<FieldName, string>> = wasSubmitted
    ? Object.fromEntries(issues.map(({ path, message }) => [path[0], message]))
    : {}

  const handleMethodSelect = (code: PaymentMethodCode) => {
    store.setPaymentMethod(code)
    // The note that was to be changed says nothing about a transfer.
    store.setPaymentAmount(needsAmount(code) ? Math.min(typed || proposalOf(code), mostOf(code)) : 0)
    if (code !== "TRANSFER") setBank(undefined)
    setWasSubmitted(false)
  }

  const handleSubmit = () => {
    if (is_submitting || isWithdrawn) return
    setWasSubmitted(true)
    if (issues[0]) return focusField(fields[issues[0].path[0] as FieldName].current)
    if (amount > most) return focusField(fields.payment_amount.current)
    if (method === "LOAN") return submission.processLoan()
    if (method === "CREDIT") {
      return submission.processPayment({ tenders: [], isCredit: true, creditAmount: total, dueDate })
    }
    const tender = buildCurrentTender(method, amount, total, bank)
    if (routeSubmit(tender, total) === "multi") useMultiPaymentStore.getState().open(tender)
    else submission.processPayment(paidInFull([tender]))
  }

  const handleTabNavigation = () => {
    const hasCustomer = store.customer_name !== null
    const selectable = visibleMethods.filter((code) => !isPaymentMethodDisabled(code, hasCustomer))
    handleMethodSelect(selectable[(selectable.indexOf(method) + 1) % selectable.length]!)
  }

  const isUnseen = useUnseen(store.customer_name, total)
  const handleKeyDown = (event: KeyboardEvent) => {
    const comesTooEarly = isUnseen(event)
    // The open list of banks has keys of its own.
    if ((event.target as Element).closest('[role="listbox"]')) return
    if (event.key !== "Tab" && event.key !== "Enter") return
    // A day that is half typed takes its own Enter.
    const dueDay = fields.due_date.current
    if (event.key === "Enter" && dueDay === event.target && dueDay?.value !== dueDate) return
    event.preventDefault()
    event.stopPropagation()
    if (event.key === "Tab") handleTabNavigation()
    else if (!comesTooEarly) handleSubmit()
  }

  return {
    bank,
    dueDate,
    isDueDateValid: !issues.some(({ path }) => path[0] === "due_date"),
    errors,
    most,
    change_amount: method === "CASH" ? excessOver(amount, total) : 0,
    credit_amount: excessOver(total, amount),
    show_partial_payment_warning: needsAmount(method) && amount > 0 && amount < total,
    is_submitting,
    isWithdrawn,
    contentRef,
    fields,
    focusMethodField,
    handleMethodSelect,
    handleAmountChange: (amount: number) => {
      setTyped(amount === proposalOf(method) ? 0 : amount)
      store.setPaymentAmount(amount)
    },
    handleBankChange: setBank,
    handleDueDateChange: setDueDate,
    handleSubmit,
    handleKeyDown,
  }
}

export type PaymentForm = ReturnType<typeof usePaymentForm>
