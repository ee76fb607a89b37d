/*
 * Creates the table that ties a unique key to an operation, with its type, the row it refers to
 * and a JSON result.
 */
import { plainSql } from "../migration.ts"

/**
 * A second insert with the same key fails even if its operation type differs, since the key alone
 * is unique.
 */
export const AddOperationIdempotencyKeys1789200000000 = plainSql(
  `
  create table operation_idempotency_keys (
    id serial primary key,
    key uuid not null unique,
    operation_type varchar(32) not null constraint "CK_operation_idempotency_keys_type" check (operation_type in (
      'SALE_PAYMENT', 'SALE_EDIT', 'SALE_VOID', 'PURCHASE_CREATE', 'PURCHASE_EDIT', 'PURCHASE_RECEIVE',
      'PURCHASE_ARCHIVE', 'PURCHASE_PAYMENT', 'CREDIT_PAYMENT', 'PAYMENT_REVERSAL'
    )),
    reference_type varchar(32),
    reference_id integer,
    result jsonb,
    created_by_id integer,
    created_at timestamptz not null default now()
  );
  create index idx_oik_operation_created on operation_idempotency_keys (operation_type, created_at desc);
  `,
  `drop table operation_idempotency_keys;`,
)
