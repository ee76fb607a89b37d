import type { BulkImportResult, ProductImportItem } from "../../../common/catalogue/product-requests.ts"
import { bulkImportProducts } from "../product-service.ts"

const BATCH_SIZE = 100

/** One batch after the other; what was answered before a failure stays applied. */
export async function sendInBatches(
  items: readonly ProductImportItem[],
  onProgress: (processed: number) => void,
): Promise<BulkImportResult> {
  const totals: BulkImportResult = { created: 0, updated: 0, skipped: 0, conflicts: [] }
  for (let start = 0; start < items.length; start += BATCH_SIZE) {
    const batch = items.slice(start, start + BATCH_SIZE)
    const result = await bulkImportProducts({ items: batch })
    for (const count of ["created", "updated", "skipped"] as const) totals[count] += result[count]
    totals.conflicts.push(...result.conflicts)
    onProgress(start + batch.length)
  }
  return totals
}

export function describeResult({ created, updated, skipped, conflicts }: BulkImportResult): string {
  const summary = `Importación completada.\n\nCreados: ${created} | Actualizados: ${updated} | Sin cambios: ${skipped}`
  if (conflicts.length === 0) return summary
  const lines = conflicts.map(({ name, reason }) => `• ${name}: ${reason}`)
  return `${summary}\n\nProductos con conflictos (${conflicts.length}):\n${lines.join("\n")}`
}
