import { sql } from "kysely"

/**
 * What couriers were paid from a register, less what came back with a voided delivery: each counts on its own day, so
 * that no void changes a day that is over.
 */
export const COURIERS_PAID = sql`(
  select created_at, amount, 'Domicilio: ' || delivery_company_name as concept
  from deliveries where payment_method = 'cash_register' and amount > 0
  union all
  select updated_at, -amount, 'Domicilio anulado: ' || delivery_company_name
  from deliveries where payment_method = 'cash_register' and amount > 0 and is_archived
)`
