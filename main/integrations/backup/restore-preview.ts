import { countRows } from "../whole-rows.ts"
import { ARCHIVED_TABLES, BACKUP_ENTITIES, type BackupManifest, isArchivedTable } from "./archive-format.ts"

interface RestorePlanEntry {
  table: string
  entity: string
  rowsInBackup: number
  rowsCurrent: number
  status: "will_restore" | "extra_in_backup" | "missing_in_backup"
}

interface RestorePreview {
  manifest: BackupManifest
  plan: RestorePlanEntry[]
  warnings: string[]
}

/** What a restore would do, by the manifest's word alone. */
export async function buildRestorePreview(manifest: BackupManifest): Promise<RestorePreview> {
  const current = await countRows(ARCHIVED_TABLES)
  const plan: RestorePlanEntry[] = []
  const warnings: string[] = []
  for (const { name: table, entity, count: rowsInBackup } of manifest.tables) {
    if (isArchivedTable(table)) {
      plan.push({ table, entity, rowsInBackup, rowsCurrent: current[table], status: "will_restore" })
    } else {
      plan.push({ table, entity, rowsInBackup, rowsCurrent: 0, status: "extra_in_backup" })
      warnings.push(`Tabla "${table}" existe en el respaldo pero no en el esquema actual. Se omitirá.`)
    }
  }
  for (const table of ARCHIVED_TABLES) {
    if (manifest.tables.some(({ name }) => name === table)) continue
    const rowsCurrent = current[table]
    plan.push({
      table,
      entity: BACKUP_ENTITIES[table],
      rowsInBackup: 0,
      rowsCurrent,
      status: "missing_in_backup",
    })
    warnings.push(
      `Tabla "${table}" no existe en el respaldo. Se VACIARÁ al restaurar (${rowsCurrent} filas actuales).`,
    )
  }
  return { manifest, plan, warnings }
}
