/*
 * Runs the import itself on a database that the caller has already emptied. Tables are written in
 * the order of the domain list, and their results decide what follows: with no failure, the row
 * counts of both databases are compared; otherwise that comparison is skipped. Failures come back
 * as data in the result, which the caller turns into an error and an undo.
 */
import type { DatabaseSync } from "node:sqlite"
import type { DomainResult } from "../../../common/integrations/legacy-import.ts"
import { countRows, readLastId } from "../whole-rows.ts"
import { ALL_DOMAINS, type Domain } from "./domains.ts"
import { countLegacyRows, tableExists } from "./legacy-file.ts"
import { importDomain, log } from "./table-import.ts"

interface SqliteImportResult {
  success: boolean
  results: DomainResult[]
  totalMigrated: number
  totalFailed: number
  integrityIssues: string[]
}

/** Fills the emptied database from the file, table by table, and then compares the counts of both. */
export async function runMigration(sqlite: DatabaseSync): Promise<SqliteImportResult> {
  log("Tendalix — Migración SQLite -> PostgreSQL")
  log(`SQLite: ${sqlite.location()}`)
  const results = await runDomains(sqlite)
  const allWritten = results.every(({ failed }) => failed === 0)
  const integrityIssues = allWritten ? await runIntegrityChecks(sqlite) : []
  return {
    success: allWritten && integrityIssues.length === 0,
    results,
    ...logSummary(results),
    integrityIssues,
  }
}

/** Failed rows stop nothing; a table that fails as a whole does. */
async function runDomains(sqlite: DatabaseSync): Promise<DomainResult[]> {
  const results: DomainResult[] = []
  // Read once, before any ticket is written, so that tickets and the rows that point to them move
  // by the same distance: with 40 here, ticket 7 of the file becomes 47 everywhere.
  const lastTicketId = await readLastId("sale_invoices")
  for (const domain of ALL_DOMAINS) {
    try {
      results.push(await importDomain(sqlite, domain, lastTicketId))
    } catch (error) {
      log(`ERROR fatal en ${domain.name}: ${(error as Error).message}`)
      // The count of 1 stands for the whole table and makes the run unsuccessful; batches already
      // written aren't counted, and later tables aren't tried.
      return [...results, { table: domain.name, found: 0, migrated: 0, failed: 1 }]
    }
  }
  return results
}

async function runIntegrityChecks(sqlite: DatabaseSync): Promise<string[]> {
  log("")
  log("Verificando integridad post-migración...")
  const issues: string[] = []
  for (const { name } of ALL_DOMAINS) {
    // A check that throws becomes an issue too, so it prevents success while the remaining tables
    // are still compared.
    const issue = await verifyIntegrity(sqlite, name).catch(
      (error) => `error verificando integridad: ${error.message}`,
    )
    if (issue) issues.push(`${name}: ${issue}`)
  }
  return issues
}

async function verifyIntegrity(sqlite: DatabaseSync, table: Domain["name"]): Promise<string | undefined> {
  if (!tableExists(sqlite, table)) return undefined
  const legacy = countLegacyRows(sqlite, table)
  const { [table]: ours } = await countRows([table])
  log(`  [${legacy === ours ? "OK" : "DIFF"}] ${table}: SQLite=${legacy} | PostgreSQL=${ours}`)
  // Rows of the file that share an id end as one here: 3 against 2 is an issue, though no row
  // failed.
  return legacy === ours ? undefined : `SQLite=${legacy} pero PostgreSQL=${ours}`
}

function logSummary(results: DomainResult[]) {
  const totalMigrated = results.reduce((total, { migrated }) => total + migrated, 0)
  const totalFailed = results.reduce((total, { failed }) => total + failed, 0)
  log("")
  log("=== Resumen de migración ===")
  log(`  Total migrados              : ${totalMigrated}`)
  log(`  Total con error             : ${totalFailed}`)
  log("===========================")
  return { totalMigrated, totalFailed }
}

/**
 * Expects an unsuccessful result: without failed rows it relies on there being a first issue.
 */
export function buildErrorMessage({ results, integrityIssues }: SqliteImportResult): string {
  const first = results.find(({ failed }) => failed > 0)
  return first
    ? `Falló la migración en la tabla "${first.table}" (${first.failed} registros con error de ${first.found} encontrados).`
    : `Discrepancias de integridad detectadas: ${integrityIssues[0]}`
}
