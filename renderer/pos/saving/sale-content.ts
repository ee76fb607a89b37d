import { formatNumber } from "../../../common/formats/numbers.ts"
import type { OrderItem } from "../../../common/sales/orders.ts"

const describe = ({ name, quantity, note }: Pick<OrderItem, "name" | "quantity" | "note">) =>
  `${formatNumber(quantity, 3)} ${name}${note ? ` (${note})` : ""}`

/** For goods that are no longer on screen: "Llevaba: 1 Ajiaco (sin alcaparras), 2 Jugo de lulo." */
export const contentOf = (items: readonly Parameters<typeof describe>[0][]) =>
  `Llevaba: ${items.map(describe).join(", ")}.`
