import { formatNumber } from "../../../common/formats/numbers.ts"
import type { OrderItem } from "../../../common/sales/orders.ts"

/** For goods that are no longer on screen: "Llevaba: 1 Ajiaco, 2 Jugo de lulo." */
export const contentOf = (items: readonly Pick<OrderItem, "name" | "quantity">[]) =>
  `Llevaba: ${items.map(({ name, quantity }) => `${formatNumber(quantity, 3)} ${name}`).join(", ")}.`
