/*
 * Gives purchases a status, ORDER for existing rows.
 */
import { plainSql } from "../migration.ts"

/**
 * Going down, the column is dropped before the type, which cannot go while a column uses it.
 */
export const AddPurchaseStatus1781000000000 = plainSql(
  `
  do $$ begin
    create type purchase_status as enum ('ORDER', 'PURCHASE');
  exception when duplicate_object then null;
  end $$;
  alter table purchases add column if not exists status purchase_status not null default 'ORDER';
  `,
  `
  alter table purchases drop column status;
  drop type purchase_status;
  `,
)
