import { jsonObjectFrom } from "kysely/helpers/postgres"
import { sortByName } from "../../../common/catalogue/names.ts"
import type { ProductSummaryRow } from "../../../common/catalogue/products.ts"
import { getDataSource } from "../../database/data-source.ts"

/** The products in use that name a packaging or a category, by name. */
export const listProductsNaming = (
  column: "packaging_id" | "category_id",
  id: number,
): Promise<ProductSummaryRow[]> =>
  getDataSource()
    .selectFrom("products")
    .select(["id", "name", "sku_code", "bar_code", "stock", "cost", "parent_id", "packaging_id"])
    .select(({ selectFrom }) => [
      jsonObjectFrom(
        selectFrom("products as base")
          .select(["base.id", "base.name"])
          .whereRef("base.id", "=", "products.parent_id"),
      ).as("parent"),
      jsonObjectFrom(
        selectFrom("packagings").select(["id", "name"]).whereRef("id", "=", "products.packaging_id"),
      ).as("packaging"),
    ])
    .where(column, "=", id)
    .where("archived", "=", false)
    .execute()
    .then(sortByName)
