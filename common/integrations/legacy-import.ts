/** What became of the rows of one table of an older installation. */
export interface DomainResult {
  table: string
  found: number
  migrated: number
  failed: number
}

export type SqliteImportReply =
  | { success: true; summary: { totalMigrated: number; integrityIssues: string[] } }
  /** The details are the text of the error behind a failed stage, or the tables of a run that did not end well. */
  | { success: false; error: string; details?: string | DomainResult[] }
