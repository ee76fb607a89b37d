/*
 * Compares an archive's manifest with the tables and row counts of the current database and
 * answers a plan with warnings, changing nothing. Tables in the manifest come first, in its order,
 * and then those that only the current schema has. Rows in the archive are not counted here, so
 * its figures are as true as the manifest.
 */
import { migrations } from "../../database/migrations/index.ts"
import { countRows } from "../whole-rows.ts"
import {
  ARCHIVED_TABLES,
  type ArchivedTable,
  BACKUP_ENTITIES,
  type BackupManifest,
  isArchivedTable,
  schemaOf,
} from "./archive-format.ts"

/** The tables that archives of earlier versions can't have, and the migrations that make and fill them. */
const MADE_SINCE: Partial<Record<ArchivedTable, keyof typeof migrations>> = {
  purchase_refunds: "AddPurchaseRefunds1793400000000",
}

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
  const names = Object.keys(migrations)
  // With the archive's schema at index 4, this starts at index 5. A name that is not in the list
  // gives -1, and then every migration counts as later.
  const later = names.slice(names.indexOf(schemaOf(manifest)) + 1)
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
    // When the migration that makes the table is still ahead of the archive, it fills the table
    // from the restored data, so the warning is milder; otherwise an absent table is announced as
    // emptied.
    const maker = MADE_SINCE[table]
    warnings.push(
      maker && later.includes(maker)
        ? `Tabla "${table}" es más nueva que el respaldo. Se llenará con lo que digan sus datos (${rowsCurrent} filas actuales).`
        : `Tabla "${table}" no existe en el respaldo. Se VACIARÁ al restaurar (${rowsCurrent} filas actuales).`,
    )
  }
  return { manifest, plan, warnings }
}
