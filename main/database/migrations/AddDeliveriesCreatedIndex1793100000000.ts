import { plainSql } from "../migration.ts"

/** The history lists voided deliveries too, which the older index leaves out. */
export const AddDeliveriesCreatedIndex1793100000000 = plainSql(
  "create index if not exists idx_deliveries_created on deliveries (created_at);",
  "drop index idx_deliveries_created;",
)
