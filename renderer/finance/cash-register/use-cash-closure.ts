import { useMutation, useQuery, useQueryClient } from "@tanstack/react-query"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import type { CashDestinations, CloseCashBody, CloseCashResult } from "../../../common/treasury/cash-close.ts"
import { bridge } from "../../shell/bridge.ts"
import { api, payloadOf } from "../../shell/http/api.ts"
import { useRefreshPOSData } from "../../shell/operations/refresh.ts"
import { useCashClosureStore } from "./cash-closure-store.ts"

const DESTINATIONS_KEY = ["transfer-destinations"]

export const useTransferDestinations = () =>
  useQuery({
    queryKey: DESTINATIONS_KEY,
    queryFn: () => payloadOf(api.get<CashDestinations>("/pos-data/transfer-destinations")),
  })

/** Asks, closes the register and tells how it went. It is pending from the question on, so nothing is sent twice. */
export function useCashClosure() {
  const { target, closeModal } = useCashClosureStore()
  const queryClient = useQueryClient()
  const refreshPOSData = useRefreshPOSData()
  const path = target ? `/employees/${target.employeeId}/cash-register/close` : "/pos-data/close-cash"
  const staleKeys = [DESTINATIONS_KEY, ...(target ? [["employees"], ["employee", target.employeeId]] : [])]

  return useMutation({
    mutationFn: async ({ question, body }: { question: string; body: CloseCashBody }) => {
      const { dialog } = bridge()
      if (!(await dialog.confirm(question, "Confirmar cierre de caja"))) return
      const { message, moved_amount, new_balance } = await payloadOf(api.post<CloseCashResult>(path, body))
      for (const queryKey of staleKeys) queryClient.invalidateQueries({ queryKey })
      refreshPOSData()
      const figures = `Movido: ${formatCurrency(moved_amount)}\nSaldo final: ${formatCurrency(new_balance)}`
      await dialog.alert(`${message}\n\n${figures}`, "info", "Cierre exitoso")
      closeModal()
    },
    onError: ({ message }) =>
      bridge().dialog.alert(message || "Error al registrar el cierre de caja", "error", "Error"),
  })
}

export type CashClosure = ReturnType<typeof useCashClosure>
