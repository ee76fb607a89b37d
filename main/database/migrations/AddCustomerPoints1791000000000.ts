/*
 * Gives customers a points column and sale invoices the points they awarded, both whole numbers
 * that start at 0.
 */
import { plainSql } from "../migration.ts"

/**
 * A constraint has no "if not exists" form, so the block swallows duplicate_object when it is
 * already there.
 */
export const AddCustomerPoints1791000000000 = plainSql(
  `
  alter table customers add column if not exists points integer not null default 0;
  do $$ begin
    alter table customers add constraint "CK_customers_points_nonneg" check (points >= 0);
  exception when duplicate_object then null;
  end $$;
  alter table sale_invoices add column if not exists points_awarded integer not null default 0;
  `,
  `
  alter table sale_invoices drop points_awarded;
  alter table customers drop points;
  `,
)
