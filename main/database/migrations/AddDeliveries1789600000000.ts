/*
 * Creates the table of deliveries, tied to a sale invoice and a delivery company, with a partial
 * index by creation time for those not archived.
 */
import { plainSql } from "../migration.ts"

/**
 * Deleting an invoice keeps its delivery and sets invoice_id to null, while a company that still
 * has deliveries cannot be deleted. An amount of 0 passes the check, -0.01 does not.
 */
export const AddDeliveries1789600000000 = plainSql(
  `
  create table deliveries (
    id serial primary key,
    invoice_id integer constraint "FK_deliveries_invoice" references sale_invoices on delete set null,
    ticket_number text,
    delivery_company_id integer not null
      constraint "FK_deliveries_company" references delivery_companies on delete restrict,
    delivery_company_name text not null,
    amount numeric(15,2) not null constraint "CK_deliveries_amount_nonneg" check (amount >= 0),
    payment_method text not null
      constraint "CK_deliveries_payment_method" check (payment_method in ('on_delivery', 'cash_register')),
    notes text,
    destination_address text not null,
    recipient_name text not null,
    cash_register_log_id integer,
    is_archived boolean not null default false,
    created_by text,
    created_by_id integer,
    created_at timestamptz not null default now(),
    updated_at timestamptz not null default now()
  );
  create index "IDX_deliveries_company" on deliveries (delivery_company_id);
  create index "IDX_deliveries_active_created" on deliveries (created_at) where not is_archived;
  `,
  `drop table deliveries;`,
)
