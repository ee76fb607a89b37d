/*
 * Gives sales a moment of their own, apart from the creation of the ticket, and indexes it with
 * created_at as the fallback.
 */
import { plainSql } from "../migration.ts"

/**
 * A sale created at 10:00 and first paid at 10:05 gets 10:05; without a valid payment it gets
 * 10:00. Orders stay null.
 */
export const AddSoldAtToSaleInvoices1791700000000 = plainSql(
  `
  alter table sale_invoices add column if not exists sold_at timestamptz;
  update sale_invoices ticket set sold_at = collected.moment
  from (
    select sale.id, coalesce(min(payment.created_at), sale.created_at) as moment
    from sale_invoices sale left join sale_payments payment on payment.invoice_id = sale.id and not payment.is_voided
    group by sale.id
  ) collected
  where collected.id = ticket.id and ticket.ticket_type = 'SALE' and ticket.sold_at is null;
  create index if not exists "IDX_sale_invoices_sold_at_coalesced" on sale_invoices (coalesce(sold_at, created_at));
  `,
  `
  drop index "IDX_sale_invoices_sold_at_coalesced";
  alter table sale_invoices drop sold_at;
  `,
)
