/*
 * Creates the table of suppliers, with debt and credit kept as two separate amounts that start at
 * zero.
 */
import { plainSql } from "../migration.ts"

/**
 * Only legal_name must be given by the writer. created_by_id has no foreign key, so it does not
 * block deleting a user.
 */
export const AddSuppliers1778000000000 = plainSql(
  `
  create table suppliers (
    id serial constraint "PK_suppliers" primary key,
    legal_name text not null,
    broker text,
    address text,
    phone text,
    doc_number text,
    email text,
    accumulated_debt numeric(15,2) not null default 0,
    credit_balance numeric(15,2) not null default 0,
    is_archived boolean not null default false,
    created_by text,
    created_by_id integer,
    created_at timestamptz not null default now(),
    updated_at timestamptz not null default now()
  );
  `,
  `drop table suppliers;`,
)
