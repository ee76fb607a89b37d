import { useMutation, useQuery } from "@tanstack/react-query"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import {
  BASE_CHANGED,
  type CashDestinations,
  type CloseCashBody,
  type CloseCashResult,
  REGISTER_CHANGED,
} from "../../../common/treasury/cash-close.ts"
import { bridge } from "../../shell/bridge.ts"
import { alertFailure } from "../../shell/forms/alert-failure.ts"
import { api, payloadOf } from "../../shell/http/api.ts"
import { isCloudService } from "../../shell/http/base-url.ts"
import { refresh } from "../../shell/operations/refresh.ts"
import type { RegisterFigures } from "./cash-closure-plan.ts"
import { type CashClosureTarget, useCashClosureStore } from "./cash-closure-store.ts"
import { fetchBalance, fetchEmployeeBalance, putEmployeeBase, putOwnBase } from "./cash-register-queries.ts"

/** Where the cash may go, but for the register that it leaves. */
export function useTransferDestinations() {
  const from = useCashClosureStore(({ target }) => target?.employeeId ?? "own")
  return useQuery({
    queryKey: ["transfer-destinations", from],
    queryFn: () =>
      payloadOf(api.get<CashDestinations>("/pos-data/transfer-destinations", { params: { from } })),
    // The wallet that was missing may have been made at another machine.
    staleTime: 0,
  })
}

const readRegister = (target: CashClosureTarget | null) =>
  target ? fetchEmployeeBalance(target.employeeId) : fetchBalance()

/**
 * Puts an employee's register, read again, into the open dialog. One's own register is a query, and needs no such step.
 */
async function showAsItIsNow(target: CashClosureTarget | null) {
  const figures = await readRegister(target)
  if (target)
    useCashClosureStore.setState((now) =>
      now.target === target ? { target: { ...target, ...figures } } : now,
    )
  return figures
}

/**
 * Makes what was counted the base of a drawer that holds less than its base, which otherwise could not be closed. Where
 * the books have just that, nothing is left to do.
 */
export function useCountedBase() {
  const { target, closeModal } = useCashClosureStore()
  return useMutation({
    mutationFn: async ({ register, counted }: { register: RegisterFigures; counted: number }) => {
      await (target
        ? putEmployeeBase(target.employeeId, counted)
        : putOwnBase({ base_amount: counted, origin: "balance", seen_base: register.baseAmount }))
      // The base is changed, also if the register can't be read now. A sale may have come in since the count.
      const [now] = await Promise.all([
        showAsItIsNow(target).catch(() => undefined),
        refresh("money", "staff"),
      ])
      if (now?.balance !== counted) return
      const kept = `La caja queda con ${formatCurrency(counted)}. No hay dinero que mover.`
      await bridge().dialog.alert(kept, "info", "Cierre exitoso")
      closeModal()
    },
    onError: (failure) => alertFailure(failure, "No se pudo cambiar el fondo fijo"),
  })
}

interface Closing {
  /** As the dialog showed it when the closure was confirmed. */
  register: RegisterFigures
  question: string
  destinationName: string
  body: CloseCashBody
}

const isCounted = (body: CloseCashBody) => body.reconcile || body.kept_amount !== undefined

/** Who only moves money goes on selling, and has closed nothing. That is also all that an older server does. */
const toldAs = (
  { body, destinationName }: Closing,
  { message, moved_amount, new_balance }: CloseCashResult,
): [text: string, title: string] => {
  const [moved, left] = [formatCurrency(moved_amount), formatCurrency(new_balance)]
  return body.reconcile || body.kept_amount === new_balance
    ? [`${message}\n\nMovido: ${moved}\nSaldo final: ${left}`, "Cierre exitoso"]
    : [`Moviste ${moved} a ${destinationName}.\n\nQuedan ${left} en la caja.`, "Efectivo movido"]
}

/** Asks, closes the register and tells how it went. It is pending from the question on, so nothing is sent twice. */
export function useCashClosure() {
  const { target, closeModal } = useCashClosureStore()
  const path = target ? `/employees/${target.employeeId}/cash-register/close` : "/pos-data/close-cash"

  return useMutation({
    mutationFn: async (closing: Closing) => {
      const { register, question, body } = closing
      const { balance, baseAmount } = register
      const { dialog } = bridge()
      if (!(await dialog.confirm(question, "Confirmar cierre de caja"))) return
      // A server compares the figures under its lock. The cloud service doesn't, so the window reads them just before.
      const isCloud = isCloudService()
      if (isCloud) {
        const now = await readRegister(target)
        if (body.reconcile ? now.balance !== balance : now.balance < balance)
          throw new Error(REGISTER_CHANGED)
        if (body.reconcile && now.baseAmount !== baseAmount) throw new Error(BASE_CHANGED)
      }
      const seen = { seen_balance: balance, ...(isCounted(body) && { seen_base: baseAmount }) }
      const result = await payloadOf(api.post<CloseCashResult>(path, isCloud ? body : { ...body, ...seen }))
      refresh("money")
      const [text, title] = toldAs(closing, result)
      await dialog.alert(text, "info", title)
      closeModal()
    },
    onError: async (failure) => {
      // The register may not hold what the dialog shows.
      refresh("money")
      if (target) showAsItIsNow(target).catch(() => {})
      if (await alertFailure(failure, "Error al registrar el cierre de caja")) closeModal()
    },
  })
}

export type CashClosure = ReturnType<typeof useCashClosure>
