/*
 * Creates the log of backups, indexed by date. `created_by_id` is optional and has no foreign key,
 * so entries don't depend on a user's row.
 */
import { plainSql } from "../migration.ts"

export const AddBackupLogs1784000000000 = plainSql(
  `
  create table if not exists backup_logs (
    id serial constraint "PK_backup_logs" primary key,
    name text not null,
    full_name text not null,
    created_by_id integer,
    created_at timestamptz not null default now()
  );
  create index if not exists "IDX_backup_logs_created_at" on backup_logs (created_at);
  `,
  `drop table backup_logs;`,
)
