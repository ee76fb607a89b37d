import { sql } from "kysely"
import { FINAL_CONSUMER } from "../../common/sales/ticket-view.ts"
import { matchingSearch } from "../service-access/rest/list-filters.ts"

// How the reports that list tickets show and find a `sale`.

export const CUSTOMER_NAME = sql`coalesce(nullif(sale.customer_name, ''), ${sql.lit(FINAL_CONSUMER)})`

export const matchingTicket = (search: unknown) =>
  matchingSearch({ search: typeof search === "string" && search.trim() }, [
    "sale.customer_name",
    "sale.ticket_number",
    "sale.sale_number",
  ])
