import { useQuery } from "@tanstack/react-query"
import { Decimal, roundMoney } from "../../../common/amounts.ts"
import type { TaxRate } from "../../../common/catalogue/products.ts"
import { api, payloadOf } from "../../shell/http/api.ts"
import { useElectronicBilling } from "../../shell/profile/company-features.ts"

/** The cloud service's VAT rates; none until they are read, nor for a business that does not invoice electronically. */
export function useTaxRates() {
  const enabled = useElectronicBilling()
  const { data, error, refetch } = useQuery({
    queryKey: ["tax-rates"],
    queryFn: () => payloadOf(api.get<TaxRate[]>("/tax-rates")),
    enabled,
  })
  return { data: enabled ? data : undefined, error: enabled ? error : null, refetch }
}

/** The VAT inside a price that includes it. Base and tax add up to the price, to the cent. */
export function computeTaxBreakdown(finalPrice: number, ratePercent: number) {
  if (!Number.isFinite(finalPrice) || finalPrice <= 0) return { taxableBase: 0, taxAmount: 0 }
  const rate = Number.isFinite(ratePercent) ? Math.max(ratePercent, 0) : 0
  const price = new Decimal(roundMoney(finalPrice))
  const taxableBase = roundMoney(price.times(100).div(new Decimal(rate).plus(100)))
  return { taxableBase, taxAmount: roundMoney(price.minus(taxableBase)) }
}
