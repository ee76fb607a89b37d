/*
 * Creates the table of the periods of fixed expenses, numbered from 1 upwards, with due time,
 * amount and status.
 */
import { plainSql } from "../migration.ts"

/**
 * The unique constraint refuses a second period 3 for the same expense, while another expense may
 * have its own. Deleting a fixed expense deletes its periods; deleting an alert only sets alert_id
 * to null.
 */
export const AddFixedExpensePeriods1789400000000 = plainSql(
  `
  create table fixed_expense_periods (
    id serial constraint "PK_fixed_expense_periods" primary key,
    fixed_expense_id integer not null references fixed_expenses on delete cascade,
    period_number integer not null
      constraint "CK_fixed_expense_periods_period_number_positive" check (period_number > 0),
    due_at timestamptz not null,
    amount numeric(15,2) not null constraint "CK_fixed_expense_periods_amount_nonneg" check (amount >= 0),
    status text not null default 'PENDING'
      constraint "CK_fixed_expense_periods_status" check (status in ('PENDING', 'PAID')),
    alert_id integer references app_alerts on delete set null,
    paid_at timestamptz,
    paid_by_id integer,
    created_at timestamptz not null default now(),
    updated_at timestamptz not null default now(),
    constraint "UQ_fixed_expense_periods_expense_number" unique (fixed_expense_id, period_number)
  );
  create index idx_fixed_expense_periods_pending on fixed_expense_periods (fixed_expense_id, status);
  `,
  `drop table fixed_expense_periods;`,
)
