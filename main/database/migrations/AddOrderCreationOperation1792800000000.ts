/*
 * Lets ORDER_CREATE be stored as an operation type.
 */
import { plainSql } from "../migration.ts"

/**
 * Drop and add share one statement, so the table is not left without the check in between.
 */
const admit = (operations: string[]) => `
  alter table operation_idempotency_keys
    drop constraint "CK_operation_idempotency_keys_type",
    add constraint "CK_operation_idempotency_keys_type"
      check (operation_type in (${operations.map((operation) => `'${operation}'`).join(", ")}));`

const operations = [
  "SALE_PAYMENT",
  "SALE_EDIT",
  "SALE_VOID",
  "PURCHASE_CREATE",
  "PURCHASE_EDIT",
  "PURCHASE_RECEIVE",
  "PURCHASE_ARCHIVE",
  "PURCHASE_PAYMENT",
  "CREDIT_PAYMENT",
  "PAYMENT_REVERSAL",
]

/**
 * Rows with ORDER_CREATE are deleted first, because the narrower check cannot be added while one
 * remains.
 */
export const AddOrderCreationOperation1792800000000 = plainSql(
  admit([...operations, "ORDER_CREATE"]),
  `delete from operation_idempotency_keys where operation_type = 'ORDER_CREATE'; ${admit(operations)}`,
)
