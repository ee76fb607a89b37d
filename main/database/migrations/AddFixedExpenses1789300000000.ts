/*
 * Creates the table of recurring expenses, each with an amount, a start and a period made of a
 * unit and a quantity.
 */
import { plainSql } from "../migration.ts"

/**
 * The smallest quantity accepted is 1, so a period cannot have zero length, while the amount may
 * be 0. The index by name is not unique, so names can repeat, and it leaves archived expenses out.
 */
export const AddFixedExpenses1789300000000 = plainSql(
  `
  create table fixed_expenses (
    id serial constraint "PK_fixed_expenses" primary key,
    name text not null,
    description text,
    amount numeric(15,2) not null constraint "CK_fixed_expenses_amount_nonneg" check (amount >= 0),
    period_unit text not null constraint "CK_fixed_expenses_period_unit"
      check (period_unit in ('hour', 'day', 'week', 'month', 'semimonthly', 'end_of_month')),
    period_quantity integer not null
      constraint "CK_fixed_expenses_period_quantity_positive" check (period_quantity > 0),
    start_date timestamptz not null,
    is_archived boolean not null default false,
    created_by text not null,
    created_by_id integer,
    created_at timestamptz not null default now(),
    updated_at timestamptz not null default now()
  );
  create index "IDX_fixed_expenses_active_name" on fixed_expenses (name) where not is_archived;
  `,
  `drop table fixed_expenses;`,
)
