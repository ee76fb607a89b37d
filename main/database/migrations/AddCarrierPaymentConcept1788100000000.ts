/*
 * Adds CARRIER_PAYMENT to the concepts of financial movements. Going back, movements that hold it
 * become OTHER first, because the cast to the smaller enum would fail on a value it lacks.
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
  "OTHER",
]
const columns = ["financial_movements.concept"] as const

export const AddCarrierPaymentConcept1788100000000 = plainSql(
  rebuildEnum("movement_concept", columns, concepts),
  `
  update financial_movements set concept = 'OTHER' where concept = 'CARRIER_PAYMENT';
  ${rebuildEnum(
    "movement_concept",
    columns,
    concepts.filter((concept) => concept !== "CARRIER_PAYMENT"),
  )}
  `,
)
