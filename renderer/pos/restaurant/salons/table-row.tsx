import { Armchair } from "lucide-react"
import type { ReactNode } from "react"
import { formatNumber } from "../../../../common/formats/numbers.ts"
import type { RestaurantTable } from "../../../../common/sales/restaurant.ts"
import { Cut } from "../../../shell/kit/cut.tsx"

/** A table in a list: what it is, then what its list says of it and does with it. */
export const TableRow = ({
  table: { name, seats },
  children,
}: {
  table: RestaurantTable
  children: ReactNode
}) => (
  <li>
    <Armchair aria-hidden className="is-good" />
    <Cut as="strong" text={name} />
    <span className="quiet">{formatNumber(seats)} sillas</span>
    {children}
  </li>
)
