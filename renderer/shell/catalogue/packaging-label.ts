import { roundToDecimals } from "../../../common/amounts.ts"

/** Packagings are stored with two decimals. */
const VALUE_DECIMALS = 2

interface LabelledPackaging {
  name: string
  value: number | string
  is_auto?: boolean
}

/** "Cubeta x 30", or "Variable x0,25": the name of an automatic packaging is internal and never shown. */
export function formatPackagingLabel(packaging: LabelledPackaging | null | undefined): string {
  if (!packaging) return ""
  if (!packaging.is_auto) return packaging.name
  const value = Number(packaging.value)
  const quantity = Number.isFinite(value) ? String(roundToDecimals(value, VALUE_DECIMALS)) : "?"
  return `Variable x${quantity.replace(".", ",")}`
}
