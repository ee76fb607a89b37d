/*
 * Creates purchases and their lines, and admits PURCHASE as a type of ticket setting. Lines are
 * deleted with their purchase and carry their own name, packaging, prices and tax amounts.
 */
import { plainSql } from "../migration.ts"

/**
 * A supplier with purchases cannot be deleted, whereas product_id on a line has no foreign key, so
 * the line can outlive its product. The database calculates no sums: subtotal, tax and total are 0
 * unless the insert gives them. PostgreSQL has no command to remove an enum value, so going down
 * deletes the settings that use PURCHASE and leaves the value in the type; "if not exists" lets
 * the script go up again after that.
 */
export const AddPurchases1779000000000 = plainSql(
  `
  alter type ticket_setting_type add value if not exists 'PURCHASE';
  create table purchases (
    id serial constraint "PK_purchases" primary key,
    purchase_number text not null constraint "UQ_purchases_purchase_number" unique,
    supplier_id integer not null constraint "FK_purchases_supplier" references suppliers on delete restrict,
    supplier_name text not null,
    subtotal numeric(15,2) not null default 0,
    iva_total numeric(15,2) not null default 0,
    total numeric(15,2) not null default 0,
    notes text,
    created_by text,
    created_by_id integer,
    is_deleted boolean not null default false,
    created_at timestamptz not null default now(),
    updated_at timestamptz not null default now()
  );
  create table purchase_lines (
    id serial constraint "PK_purchase_lines" primary key,
    purchase_id integer not null constraint "FK_purchase_lines_purchase" references purchases on delete cascade,
    product_id integer not null,
    supplier_id integer not null,
    name text not null,
    packaging_id integer,
    packaging_name text,
    packaging_value numeric(15,4),
    packaging_qty numeric(15,4) not null default 0,
    unit_qty numeric(15,4) not null default 0,
    unit_price numeric(15,4) not null default 0,
    packaging_price numeric(15,2) not null default 0,
    iva_rate numeric(5,2) not null default 0,
    subtotal numeric(15,2) not null default 0,
    iva_amount numeric(15,2) not null default 0,
    total numeric(15,2) not null default 0,
    created_at timestamptz not null default now()
  );
  create index "IDX_purchases_supplier" on purchases (supplier_id);
  create index "IDX_purchase_lines_product" on purchase_lines (product_id);
  create index "IDX_purchase_lines_supplier" on purchase_lines (supplier_id);
  `,
  `
  delete from ticket_settings where ticket_type = 'PURCHASE';
  drop table purchase_lines, purchases;
  `,
)
