/*
 * Splits the amount of a fixed expense period into a paid part and an open balance, so that it can
 * be partly paid, and links it to an expense. Existing rows are filled from their status before
 * the checks that tie status, paid_amount and balance together are added.
 */
import { plainSql } from "../migration.ts"

/**
 * Default 0 lets existing rows satisfy not null; it is dropped at the end, so an insert must give
 * both values. The update turns a PAID period of 50.00 into 50.00 paid and 0 open, a PENDING one
 * into 0 and 50.00, and skips rows whose parts already add up. On the way down the consistency
 * check has to go before partly paid rows become PENDING, as it refuses that status with money
 * paid, and they must be PENDING before the narrower status check is added. What had been paid on
 * them is lost.
 */
export const AddFixedExpensePeriodBalance1790100000000 = plainSql(
  `
  alter table fixed_expense_periods
    add column if not exists paid_amount numeric(15,2) not null default 0,
    add column if not exists balance numeric(15,2) not null default 0,
    add column if not exists expense_id integer;
  update fixed_expense_periods set
    paid_amount = case status when 'PAID' then amount else 0 end,
    balance = case status when 'PAID' then 0 else amount end
  where paid_amount + balance <> amount;
  alter table fixed_expense_periods
    drop constraint if exists "CK_fixed_expense_periods_status",
    drop constraint if exists "CK_fixed_expense_periods_paid_nonneg",
    drop constraint if exists "CK_fixed_expense_periods_balance_nonneg",
    drop constraint if exists "CK_fixed_expense_periods_paid_balance_sum",
    drop constraint if exists "CK_fixed_expense_periods_status_consistency",
    drop constraint if exists "FK_fixed_expense_periods_expense";
  alter table fixed_expense_periods
    add constraint "CK_fixed_expense_periods_status" check (status in ('PENDING', 'PARTIALLY_PAID', 'PAID')),
    add constraint "CK_fixed_expense_periods_paid_nonneg" check (paid_amount >= 0),
    add constraint "CK_fixed_expense_periods_balance_nonneg" check (balance >= 0),
    add constraint "CK_fixed_expense_periods_paid_balance_sum" check (paid_amount + balance = amount),
    add constraint "CK_fixed_expense_periods_status_consistency" check (
      (status = 'PENDING' and paid_amount = 0)
      or (status = 'PARTIALLY_PAID' and paid_amount > 0 and balance > 0)
      or (status = 'PAID' and balance = 0)
    ),
    add constraint "FK_fixed_expense_periods_expense" foreign key (expense_id) references expenses on delete set null,
    alter paid_amount drop default,
    alter balance drop default;
  create index if not exists idx_fixed_expense_periods_outstanding
    on fixed_expense_periods (fixed_expense_id) where balance > 0;
  `,
  `
  drop index idx_fixed_expense_periods_outstanding;
  alter table fixed_expense_periods
    drop constraint "FK_fixed_expense_periods_expense",
    drop constraint "CK_fixed_expense_periods_status_consistency",
    drop constraint "CK_fixed_expense_periods_paid_balance_sum",
    drop constraint "CK_fixed_expense_periods_balance_nonneg",
    drop constraint "CK_fixed_expense_periods_paid_nonneg",
    drop constraint "CK_fixed_expense_periods_status";
  update fixed_expense_periods set status = 'PENDING' where status = 'PARTIALLY_PAID';
  alter table fixed_expense_periods
    add constraint "CK_fixed_expense_periods_status" check (status in ('PENDING', 'PAID')),
    drop expense_id,
    drop balance,
    drop paid_amount;
  `,
)
