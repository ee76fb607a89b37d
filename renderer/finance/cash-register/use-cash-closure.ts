import { useMutation, useQuery } from "@tanstack/react-query"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import type { CashDestinations, CloseCashBody, CloseCashResult } from "../../../common/treasury/cash-close.ts"
import { bridge } from "../../shell/bridge.ts"
import { alertFailure } from "../../shell/forms/alert-failure.ts"
import { api, payloadOf } from "../../shell/http/api.ts"
import { refresh } from "../../shell/operations/refresh.ts"
import type { RegisterFigures } from "./cash-closure-plan.ts"
import { type CashClosureTarget, useCashClosureStore } from "./cash-closure-store.ts"
import { fetchEmployeeBalance } from "./cash-register-queries.ts"

/** Where the cash may go, but for the register that it leaves. */
export function useTransferDestinations() {
  const from = useCashClosureStore(({ target }) => target?.employeeId ?? "own")
  return useQuery({
    queryKey: ["transfer-destinations", from],
    queryFn: () =>
      payloadOf(api.get<CashDestinations>("/pos-data/transfer-destinations", { params: { from } })),
  })
}

/** An employee goes on selling while somebody else counts their cash: the dialog follows, and so does its question. */
async function readAgain(target: CashClosureTarget): Promise<RegisterFigures> {
  const figures = await fetchEmployeeBalance(target.employeeId)
  useCashClosureStore.setState({ target: { ...target, ...figures } })
  return figures
}

interface Closing {
  register: RegisterFigures
  /** What to ask and to send for a register that stands so; nothing when it can't be closed like that. */
  prepare: (register: RegisterFigures) => { question: string; body: CloseCashBody } | undefined
}

/** Asks, closes the register and tells how it went. It is pending from the question on, so nothing is sent twice. */
export function useCashClosure() {
  const { target, closeModal } = useCashClosureStore()
  const path = target ? `/employees/${target.employeeId}/cash-register/close` : "/pos-data/close-cash"

  return useMutation({
    mutationFn: async ({ register, prepare }: Closing) => {
      const { dialog } = bridge()
      const prepared = prepare(target ? await readAgain(target) : register)
      if (!prepared) return
      const { question, body } = prepared
      if (!(await dialog.confirm(question, "Confirmar cierre de caja"))) return
      const { message, moved_amount, new_balance } = await payloadOf(api.post<CloseCashResult>(path, body))
      refresh("money")
      const figures = `Movido: ${formatCurrency(moved_amount)}\nSaldo final: ${formatCurrency(new_balance)}`
      await dialog.alert(`${message}\n\n${figures}`, "info", "Cierre exitoso")
      closeModal()
    },
    onError: async (failure) => {
      // The register may not hold what the dialog shows.
      refresh("money")
      if (await alertFailure(failure, "Error al registrar el cierre de caja")) closeModal()
    },
  })
}

export type CashClosure = ReturnType<typeof useCashClosure>
