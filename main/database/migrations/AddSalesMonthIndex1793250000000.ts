import { plainSql } from "../migration.ts"

/** The list of months counts every sale ever made. This holds them sorted by month, so no ticket has to be read. */
export const AddSalesMonthIndex1793250000000 = plainSql(
  `create index if not exists idx_sale_invoices_month
    on sale_invoices (date_trunc('month', coalesce(sold_at, created_at) at time zone 'America/Bogota'))
    include (sold_at, created_at, ticket_type, created_by_id) where not is_deleted;`,
  "drop index idx_sale_invoices_month;",
)
