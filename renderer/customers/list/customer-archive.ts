/*
 * Archives and restores customers, one at a time or as a selected batch, asking first and
 * reporting the result in a toast. Before archiving, the question also says what the customers
 * still owe, gathered from their credits and the known loans. The selection and the busy flag live
 * in a store outside React, so the batch reads and clears them there.
 */
import { create } from "zustand"
import type { CustomerRecord } from "../../../common/access/customers.ts"
import { addMoney } from "../../../common/amounts.ts"
import { formatCount, formatCurrency } from "../../../common/formats/numbers.ts"
import { openCreditsOf } from "../../shell/customers/customer-queries.ts"
import {
  archiveCustomer,
  getCustomerById,
  getCustomerSalesHistory,
} from "../../shell/customers/customer-service.ts"
import { toastFailure } from "../../shell/forms/alert-failure.ts"
import { swal, toast } from "../../shell/kit/layers/alerts.tsx"
import { refresh } from "../../shell/operations/refresh.ts"
import { knownLoans } from "../lending/loans/loan-service.ts"
import { portfolioTotals } from "../lending/loans/portfolio-figures.ts"

/** Outlives the page, and holds also those whom a filter hides. */
export const useCustomerBulkStore = create(() => ({ selectedIds: [] as number[], isArchiving: false }))

export const setSelected = (selectedIds: number[]) => useCustomerBulkStore.setState({ selectedIds })

/**
 * Resolves to false when the dialog is left without confirming, so callers need just one check.
 */
const agrees = async (title: string, text: string, confirmText: string) =>
  (await swal.fire({ icon: "question", title, text, confirmText, cancelText: "Cancelar" })).isConfirmed

/** The cloud service doesn't add up what a customer owes. */
async function readCredit(id: number): Promise<number> {
  const { debt } = await getCustomerById(id)
  // Only a missing debt leads to the second request; a debt of 0 is an answer and is kept.
  return debt ?? openCreditsOf(await getCustomerSalesHistory(id)).totalOwed
}

/** Whoever is out of the list is easily out of mind. Credits that can't be read are not taken for none. */
async function debtOf(ids: number[]) {
  // Each failure is caught by itself and becomes null, so one unreadable customer doesn't discard
  // the others' figures.
  const credits = await Promise.all(ids.map((id) => readCredit(id).catch(() => null)))
  const loans = portfolioTotals(knownLoans().filter(({ customer_id }) => ids.includes(customer_id)))
  const debt = addMoney(loans.outstanding, ...credits.map((credit) => credit ?? 0))
  const owes = ids.length === 1 ? "debe" : "deben"
  // A known debt goes first, even if some credits couldn't be read; the notice about those appears
  // only when the known sum isn't above zero. Credits of 50,000 and null with 20,000 in loans give
  // 70,000. The leading space joins the text to the question before it.
  if (debt > 0) return ` Todavía ${owes} ${formatCurrency(debt)}.`
  return credits.includes(null) ? ` No se pudo consultar si todavía ${owes}.` : ""
}

export async function toggleArchive({ id, name, is_archived }: CustomerRecord) {
  // The debt is looked up only on the way into the archive; restoring asks at once.
  const isAgreed = await (is_archived
    ? agrees("Desarchivar cliente", `¿Desarchivar a ${name}?`, "Desarchivar")
    : agrees(
        "Archivar cliente",
        `¿Archivar a ${name}?${await debtOf([id])} Dejará de aparecer en el listado por defecto.`,
        "Archivar",
      ))
  if (!isAgreed) return
  try {
    const changed = await archiveCustomer(id, !is_archived)
    refresh("customers")
    // Worded by the record that the server returned, not by the state that was asked for.
    toast.fire({ icon: "success", title: changed.is_archived ? "Cliente archivado" : "Cliente desarchivado" })
  } catch (failure) {
    toastFailure(failure, "No se pudo actualizar el cliente")
  }
}

export function batchOutcome(archived: number, failed: number): Parameters<typeof toast.fire>[0] {
  // The order matters: no failures is tested first, so the error is left for batches where nothing
  // succeeded, and the warning for mixed ones.
  if (failed === 0)
    return { icon: "success", title: formatCount(archived, "cliente archivado", "clientes archivados") }
  if (archived === 0) return { icon: "error", title: "No se pudo archivar ningún cliente" }
  return { icon: "warning", title: `${archived} archivado(s), ${failed} con error` }
}

/** A double press asks once. */
let isAsking = false

export async function archiveSelected() {
  if (isAsking) return
  // Set before the first await, because reading the debts takes time in which the button could be
  // pressed again.
  isAsking = true
  // Taken once, so the question, the requests and the final count all speak of the same customers.
  const ids = useCustomerBulkStore.getState().selectedIds
  const question = `¿Archivar ${formatCount(ids.length, "cliente", "clientes")}?${await debtOf(ids)} ${ids.length === 1 ? "Dejará" : "Dejarán"} de aparecer en el listado por defecto.`
  const isAgreed = await agrees("Archivar clientes", question, "Archivar")
  isAsking = false
  if (!isAgreed) return
  useCustomerBulkStore.setState({ isArchiving: true })
  // Waits for all requests even if some reject; Promise.all would stop at the first failure and
  // leave the rest uncounted.
  const results = await Promise.allSettled(ids.map((id) => archiveCustomer(id, true)))
  const failed = results.filter(({ status }) => status === "rejected").length
  refresh("customers")
  // Clears the whole selection, including customers whose request failed.
  useCustomerBulkStore.setState({ selectedIds: [], isArchiving: false })
  toast.fire(batchOutcome(ids.length - failed, failed))
}
