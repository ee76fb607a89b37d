/*
 * Lets an expense point to its fixed expense period, the reverse of the period's expense_id.
 */
import { plainSql } from "../migration.ts"

/**
 * The update copies the links the periods hold and leaves those already set alone.
 */
export const AddFixedExpensePeriodIdToExpenses1790400000000 = plainSql(
  `
  alter table expenses add column if not exists fixed_expense_period_id integer;
  update expenses set fixed_expense_period_id = fixed_expense_periods.id
  from fixed_expense_periods
  where fixed_expense_periods.expense_id = expenses.id and expenses.fixed_expense_period_id is null;
  `,
  `alter table expenses drop fixed_expense_period_id;`,
)
