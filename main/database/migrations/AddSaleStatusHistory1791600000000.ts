/*
 * Adds a table of sale events and fills it from the invoices, payments, credits and full voids
 * already stored. One query derives the events and returns them to the program, which inserts them
 * in batches. The query yields nothing once the table holds a row, so a second run adds no
 * duplicates. Rows are sorted by ticket, step and payment id, so the serial ids follow that order
 * even where the timestamps tie.
 */
import { type Insertable, sql } from "kysely"
import { type Migration, run } from "../migration.ts"
import type { SaleStatusHistoryTable } from "../tables.ts"

/**
 * Five columns per row make 1000 bound parameters for a full batch, far below the 65535 that one
 * Postgres statement accepts.
 */
const BATCH = 200

/** Creates the timeline of tickets and rebuilds what it would have held for those that exist. */
export const AddSaleStatusHistory1791600000000: Migration = {
  async up(tx) {
    // The enum must exist before the table that uses it. Postgres has no "if not exists" for a
    // type, hence the block that swallows duplicate_object.
    await run(
      tx,
      `
      do $$ begin
        create type sale_status_event_type as enum (
          'CREATED', 'COLLECTED', 'CREDIT_OPENED', 'INSTALLMENT', 'PAID', 'VOIDED'
        );
      exception when duplicate_object then null;
      end $$;
      create table if not exists sale_status_history (
        id serial constraint "PK_sale_status_history" primary key,
        sale_invoice_id integer not null
          constraint "FK_sale_status_history_invoice" references sale_invoices on delete cascade,
        event_type sale_status_event_type not null,
        amount numeric(15,2),
        created_by text,
        created_at timestamptz not null default now()
      );
      create index if not exists "IDX_sale_status_history_invoice" on sale_status_history (sale_invoice_id);
      create index if not exists "IDX_sale_status_history_invoice_created"
        on sale_status_history (sale_invoice_id, created_at);
      `,
    )
    // Moments travel as text: a Date would cut their microseconds.
    const { rows: events } = await sql<Insertable<SaleStatusHistoryTable>>`
      select sale_invoice_id, event_type, amount, created_by, created_at::text
      from (
        select 1 as step, 0 as position, id as sale_invoice_id, 'CREATED' as event_type, null::numeric as amount,
          created_by, created_at
        from sale_invoices
        union all
        select 2, payment.id, invoice_id, case when credit.id is null then 'COLLECTED' else 'INSTALLMENT' end,
          amount_due, created_by, payment.created_at
        from sale_payments payment left join sale_credits credit using (invoice_id)
        where not is_voided
        union all
        select 3, 0, ticket.id, 'CREDIT_OPENED', total_amount, created_by, credit.created_at
        from sale_credits credit join sale_invoices ticket on ticket.id = invoice_id
        union all
        select 4, 0, ticket.id, 'PAID', null, created_by, credit.updated_at
        from sale_credits credit join sale_invoices ticket on ticket.id = invoice_id
        where status = 'PAID'
        union all
        select 5, 0, ticket.id, 'VOIDED', null, created_by, coalesce(voided_at, updated_at)
        from sale_invoices ticket left join (
          select original_invoice_id, min(created_at) as voided_at from credit_notes
          where operation_type = 'FULL_VOID' group by original_invoice_id
        ) full_void on original_invoice_id = ticket.id
        where is_deleted
      ) event
      where not exists (select from sale_status_history)
      order by sale_invoice_id, step, position`.execute(tx)
    // A credit of 100 paid off by 40 and 60 gives CREATED, INSTALLMENT 40, INSTALLMENT 60,
    // CREDIT_OPENED 100 and PAID, in that order. With no events the loop is skipped, so no insert
    // with an empty list of values is built.
    for (let start = 0; start < events.length; start += BATCH) {
      await tx
        .insertInto("sale_status_history")
        .values(events.slice(start, start + BATCH))
        .execute()
    }
  },
  // The table goes first, because Postgres refuses to drop a type that a column still uses.
  down: (tx) => run(tx, "drop table sale_status_history; drop type sale_status_event_type;"),
}
