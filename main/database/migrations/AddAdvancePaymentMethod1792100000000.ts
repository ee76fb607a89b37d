/*
 * Lets sale and purchase payments use ADVANCE; going back, sale payments holding it become CASH
 * before the value disappears from the enum.
 */
import { plainSql, rebuildEnum } from "../migration.ts"

const columns = ["sale_payments.payment_method", "purchase_payments.payment_method"] as const

export const AddAdvancePaymentMethod1792100000000 = plainSql(
  rebuildEnum("payment_method", columns, ["CASH", "TRANSFER", "CREDIT", "ADVANCE"]),
  `
  update sale_payments set payment_method = 'CASH' where payment_method = 'ADVANCE';
  ${rebuildEnum("payment_method", columns, ["CASH", "TRANSFER", "CREDIT"])}
  `,
)
