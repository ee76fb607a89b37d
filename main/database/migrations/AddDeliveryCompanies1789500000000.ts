/*
 * Creates the table of delivery companies, with phones as text that starts as an empty JSON array.
 */
import { plainSql } from "../migration.ts"

/**
 * The index holds only companies that are not archived, so a query must state that condition to
 * use it.
 */
export const AddDeliveryCompanies1789500000000 = plainSql(
  `
  create table delivery_companies (
    id serial primary key,
    name text not null,
    address text,
    phones text not null default '[]',
    is_archived boolean not null default false,
    created_by text,
    created_by_id integer,
    created_at timestamptz not null default now(),
    updated_at timestamptz not null default now()
  );
  create index "IDX_delivery_companies_active_name" on delivery_companies (name) where not is_archived;
  `,
  `drop table delivery_companies;`,
)
