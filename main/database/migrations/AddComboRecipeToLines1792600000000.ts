/*
 * Gives sale and credit note lines an optional JSON recipe; lines that already exist hold null.
 */
import { plainSql } from "../migration.ts"

export const AddComboRecipeToLines1792600000000 = plainSql(
  `
  alter table sale_invoice_lines add column if not exists combo_recipe jsonb;
  alter table credit_note_lines add column if not exists combo_recipe jsonb;
  `,
  `
  alter table credit_note_lines drop combo_recipe;
  alter table sale_invoice_lines drop combo_recipe;
  `,
)
