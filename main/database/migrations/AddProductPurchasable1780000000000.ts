/*
 * Adds a flag for products that can be purchased, false for existing ones.
 */
import { plainSql } from "../migration.ts"

export const AddProductPurchasable1780000000000 = plainSql(
  `alter table products add column if not exists is_purchasable boolean not null default false;`,
  `alter table products drop column is_purchasable;`,
)
