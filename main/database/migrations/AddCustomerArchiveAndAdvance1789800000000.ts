/*
 * Adds archiving and an advance balance that can't go below zero; dropping the balance column also
 * drops its check constraint.
 */
import { plainSql } from "../migration.ts"

export const AddCustomerArchiveAndAdvance1789800000000 = plainSql(
  `
  alter table customers
    add column if not exists advance_balance numeric(15,2) not null default 0,
    add column if not exists is_archived boolean not null default false,
    add constraint "CK_customers_advance_balance_nonneg" check (advance_balance >= 0);
  `,
  `alter table customers drop is_archived, drop advance_balance;`,
)
