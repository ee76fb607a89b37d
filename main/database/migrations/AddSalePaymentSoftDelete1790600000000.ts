/*
 * Lets a sale payment be marked as voided, with time, author and reason, and rebuilds the
 * movement_concept enum from a full list of its values.
 */
import { plainSql, rebuildEnum } from "../migration.ts"

/**
 * Going up uses the whole list, going down the same list without PAYMENT_REVERSAL.
 */
const concepts = [
  "INITIAL_BALANCE",
  "SALE_PAYMENT",
  "CASH_REGISTER_CLOSE",
  "TRANSFER",
  "PURCHASE_PAYMENT",
  "EXPENSE_PAYMENT",
  "TAX_PAYMENT",
  "PAYROLL",
  "REFUND",
  "PAYMENT_REVERSAL",
  "ADJUSTMENT",
  "CARRIER_PAYMENT",
  "CUSTOMER_ADVANCE",
  "OTHER",
]
const columns = ["financial_movements.concept"] as const

/**
 * A void_uuid can stand on one payment only, while payments without one are not limited. Going
 * down, movements with PAYMENT_REVERSAL become REFUND before the enum is rebuilt, because a row
 * cannot hold a value its type lacks.
 */
export const AddSalePaymentSoftDelete1790600000000 = plainSql(
  `
  ${rebuildEnum("movement_concept", columns, concepts)}
  alter table sale_payments
    add column if not exists is_voided boolean not null default false,
    add column if not exists voided_at timestamptz,
    add column if not exists voided_by text,
    add column if not exists voided_by_id integer,
    add column if not exists void_reason text,
    add column if not exists void_uuid text;
  create unique index if not exists idx_sale_payments_void_uuid_unique
    on sale_payments (void_uuid) where void_uuid is not null;
  `,
  `
  drop index idx_sale_payments_void_uuid_unique;
  alter table sale_payments
    drop void_uuid, drop void_reason, drop voided_by_id, drop voided_by, drop voided_at, drop is_voided;
  update financial_movements set concept = 'REFUND' where concept = 'PAYMENT_REVERSAL';
  ${rebuildEnum(
    "movement_concept",
    columns,
    concepts.filter((concept) => concept !== "PAYMENT_REVERSAL"),
  )}
  `,
)
