/*
 * Adds a break-even amount and its period in days to companies; rows that already exist get 0 and
 * 30.
 */
import { plainSql } from "../migration.ts"

export const AddBreakEvenToCompanies1787000000000 = plainSql(
  `
  alter table companies
    add column if not exists break_even_amount numeric(15,2) not null default 0,
    add column if not exists break_even_period_days smallint not null default 30;
  `,
  `alter table companies drop break_even_period_days, drop break_even_amount;`,
)
