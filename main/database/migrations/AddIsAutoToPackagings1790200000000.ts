/*
 * Marks packagings as automatic or not.
 */
import { plainSql } from "../migration.ts"

/**
 * Dropping the column takes the index with it, since the index condition uses it.
 */
export const AddIsAutoToPackagings1790200000000 = plainSql(
  `
  alter table packagings add column if not exists is_auto boolean not null default false;
  create index if not exists "IDX_packagings_auto_value" on packagings (value) where is_auto and not is_archived;
  `,
  `alter table packagings drop is_auto;`,
)
