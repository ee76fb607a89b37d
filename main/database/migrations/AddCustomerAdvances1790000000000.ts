/*
 * Stores the advances that customers pay, with an amount above zero. `destination_id` has no
 * foreign key, because `destination_type` decides whether it means a cash register, a bank or a
 * wallet. A customer who has advances can't be deleted.
 */
import { plainSql } from "../migration.ts"

export const AddCustomerAdvances1790000000000 = plainSql(
  `
  create table if not exists customer_advances (
    id serial constraint "PK_customer_advances" primary key,
    customer_id integer not null references customers on delete restrict,
    amount numeric(15,2) not null constraint "CK_customer_advances_amount_positive" check (amount > 0),
    description text not null,
    destination_type text not null constraint "CK_customer_advances_destination_type"
      check (destination_type in ('cash_register', 'bank', 'wallet')),
    destination_id integer not null,
    reference_code text,
    created_by text,
    created_by_id integer,
    created_at timestamptz not null default now()
  );
  create index if not exists "IDX_customer_advances_customer" on customer_advances (customer_id);
  `,
  `drop table customer_advances;`,
)
