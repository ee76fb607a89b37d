/*
 * Gives employees separate rights to see product margin and product profit.
 */
import { plainSql } from "../migration.ts"

/**
 * Existing employees take both from can_view_profit; rows added later start with false.
 */
export const AddProductProfitSubpermsToEmployees1792000000000 = plainSql(
  `
  alter table employees
    add column if not exists can_view_product_margin boolean not null default false,
    add column if not exists can_view_product_profit boolean not null default false;
  update employees set can_view_product_margin = can_view_profit, can_view_product_profit = can_view_profit;
  `,
  `alter table employees drop can_view_product_profit, drop can_view_product_margin;`,
)
