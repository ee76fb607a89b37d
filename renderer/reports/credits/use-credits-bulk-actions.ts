/*
 * Runs an action over several selected sales and reports on it. Printing and voiding each have
 * their own running state, and each button is disabled while the other action works. Voiding asks,
 * voids and notes the result sale by sale; one failure does not stop the rest. At the end the data
 * is refreshed, the selection cleared if anything was voided, and one message sums up the outcome.
 */
import { DUPLICATE_OPERATION } from "../../../common/refusal-codes.ts"
import type { CreditsReportRow } from "../../../common/reports/credits-report.ts"
import { bridge } from "../../shell/bridge.ts"
import { useRunning } from "../../shell/forms/use-running.ts"
import { codeOf, failureText } from "../../shell/http/api-error.ts"
import { useRefreshPOSData } from "../../shell/operations/refresh.ts"
import { useTicketActions } from "../../tickets/actions/use-ticket-actions.ts"
import { SALE_VOID_CONSEQUENCE, voidTicketOnce } from "../../tickets/actions/void-ticket.ts"
import { creditLabelOf } from "./credit-standing.ts"

/**
 * Each selected sale ends up either in the success count or among the failures. Money to give back
 * is noted in addition to that.
 */
interface BulkVoidOutcome {
  successCount: number
  failures: TicketMessage[]
  /** The money that the books have paid out, and whoever voids has yet to. */
  giveBacks: TicketMessage[]
}

interface TicketMessage {
  ticket: string
  message: string
}

const linesOf = (messages: TicketMessage[]) =>
  messages.map(({ ticket, message }) => `• ${ticket}: ${message}`).join("\n")

function showVoidSummary({ successCount, failures, giveBacks }: BulkVoidOutcome) {
  const { alert } = bridge().dialog
  const voided = successCount === 1 ? "Se anuló 1 venta" : `Se anularon ${successCount} ventas`
  const toGiveBack = giveBacks.length > 0 ? `\n\nDinero por devolver:\n${linesOf(giveBacks)}` : ""
  if (failures.length === 0)
    return alert(`${voided} correctamente.${toGiveBack}`, "info", "Anulación completada")
  const lines = linesOf(failures)
  // With three sales selected and one refused, this says that two were voided and lists the one
  // with its reason. The warning is for a mixed result, the error for a run that voided nothing.
  return successCount > 0
    ? alert(
        `${voided}. ${failures.length} no se ${failures.length === 1 ? "pudo" : "pudieron"} anular:\n\n${lines}${toGiveBack}`,
        "warning",
        "Resultado de anulación",
      )
    : alert(`No se pudo anular ninguna venta:\n\n${lines}`, "error", "Resultado de anulación")
}

/** Prints or voids the sales of the selected credits, one after the other, in the order in which they are given. */
export function useCreditsBulkActions(selected: readonly CreditsReportRow[], onClearSelection: () => void) {
  const { handlePrint } = useTicketActions()
  const refreshPOSData = useRefreshPOSData()
  const [isPrinting, runPrint] = useRunning()
  const [isVoiding, runVoid] = useRunning()

  async function print() {
    // Waits for each ticket before starting the next, so they reach the printer in the order of
    // the selection.
    for (const { id } of selected) await handlePrint(id)
  }

  /** Why the sale was not voided, or what is to be given back for it. */
  async function voidSale(
    id: number,
    label: string,
  ): Promise<{ refusal?: string; giveBack?: string | null }> {
    const question = `¿Estás seguro de anular la venta ${label}? ${SALE_VOID_CONSEQUENCE}`
    try {
      // Asked for each sale and not once for the lot. Declining counts as a failure of that sale
      // alone, and the loop goes on to the next.
      const isMeant = await bridge().dialog.confirm(question, "Confirmar anulación")
      return isMeant ? await voidTicketOnce(id, "SALE") : { refusal: "Cancelada por el usuario" }
    } catch (failure) {
      // The server says that it has already carried out this operation, as when the reply to an
      // earlier try was lost. The sale is voided, so the empty result lets it count as a success.
      return codeOf(failure) === DUPLICATE_OPERATION
        ? {}
        : { refusal: failureText(failure, "Error desconocido") }
    }
  }

  async function voidAll() {
    const outcome: BulkVoidOutcome = { successCount: 0, failures: [], giveBacks: [] }
    for (const credit of selected) {
      const ticket = creditLabelOf(credit)
      const { refusal, giveBack } = await voidSale(credit.id, ticket)
      // Compared with undefined and not tested for truth, so that a refusal with an empty text
      // would still be a failure.
      if (refusal === undefined) outcome.successCount++
      else outcome.failures.push({ ticket, message: refusal })
      if (giveBack) outcome.giveBacks.push({ ticket, message: giveBack })
    }
    // If nothing was voided, the selection stays, ready for another try.
    if (outcome.successCount > 0) {
      refreshPOSData()
      onClearSelection()
    }
    // Not awaited: the run ends, and the buttons are released, without waiting for the message to
    // be closed.
    void showVoidSummary(outcome)
  }

  return {
    isBusy: isPrinting || isVoiding,
    printButton: { busy: isPrinting, disabled: isVoiding, onClick: () => runPrint(print) },
    voidButton: { busy: isVoiding, disabled: isPrinting, onClick: () => runVoid(voidAll) },
  }
}
