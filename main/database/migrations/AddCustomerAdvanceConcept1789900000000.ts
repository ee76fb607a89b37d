/*
 * Adds CUSTOMER_ADVANCE to the concepts of financial movements. Going back, movements that hold it
 * are turned into OTHER before the enum is rebuilt, or their text couldn't be cast to the shorter
 * list.
 */
import { plainSql, rebuildEnum } from "../migration.ts"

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
  "ADJUSTMENT",
  "CARRIER_PAYMENT",
  "CUSTOMER_ADVANCE",
  "OTHER",
]
const columns = ["financial_movements.concept"] as const

export const AddCustomerAdvanceConcept1789900000000 = plainSql(
  rebuildEnum("movement_concept", columns, concepts),
  `
  update financial_movements set concept = 'OTHER' where concept = 'CUSTOMER_ADVANCE';
  ${rebuildEnum(
    "movement_concept",
    columns,
    concepts.filter((concept) => concept !== "CUSTOMER_ADVANCE"),
  )}
  `,
)
