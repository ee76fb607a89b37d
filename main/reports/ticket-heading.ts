import { sql } from "kysely"
import { FINAL_CONSUMER } from "../../common/sales/ticket-view.ts"
import { matchingSearch } from "../treasury/accounts/list-filters.ts"

// How the reports that list tickets show and find a `sale`.

export const CUSTOMER_NAME = sql`coalesce(nullif(sale.customer_name, ''), ${sql.lit(FINAL_CONSUMER)})`

/** As `toISOString` writes it. A list of thousands spends most of its time making a Date of each, and a text again. */
export const isoTextOf = (moment: ReturnType<typeof sql>) =>
  sql`to_char(${moment} at time zone 'UTC', 'YYYY-MM-DD"T"HH24:MI:SS.MS"Z"')`

export const matchingTicket = (search: unknown) =>
  matchingSearch({ search: typeof search === "string" && search.trim() }, [
    "sale.customer_name",
    "sale.ticket_number",
    "sale.sale_number",
  ])
