import { plainSql } from "../migration.ts"

/**
 * For the sold recipes that hold a product which gets another base. Else each such product of a spreadsheet would read
 * every line ever sold, while the tills wait for it.
 */
export const AddSoldRecipeIndex1793700000000 = plainSql(
  `create index if not exists idx_sale_invoice_lines_recipe
    on sale_invoice_lines using gin (combo_recipe jsonb_path_ops) where combo_recipe is not null;`,
  "drop index idx_sale_invoice_lines_recipe;",
)
