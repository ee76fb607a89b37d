/*
 * Remembers which tax rate a product was saved with, and adds that rate and the tax within each
 * price to the replies that read products.
 */
import { Decimal, roundMoney } from "../../../../../common/amounts.ts"
import type { NormalizedProduct, TaxRate } from "../../../../../common/catalogue/products.ts"
import { addFields, onProductSaved, PRODUCT_READS } from "../added-fields.ts"
import type { Cloud } from "../cloud.ts"
import { requireElectronicBilling } from "./profile.ts"

const RATES: TaxRate[] = [
  { id: 1, code: "EXEMPT", name: "Exento", description: "Sin IVA", rate: 0 },
  { id: 2, code: "IVA_5", name: "IVA 5 %", description: "Tarifa reducida", rate: 5 },
  { id: 3, code: "IVA_19", name: "IVA 19 %", description: "Tarifa general", rate: 19 },
]

/** The VAT of products, for a business that invoices electronically. */
export default function taxRates(cloud: Cloud) {
  /** The rate's id by product; a presentation has its base's. */
  const rateIds = new Map<number, unknown>()

  cloud.route("GET /tax-rates", () => {
    requireElectronicBilling(cloud)
    return RATES
  })

  // A save that leaves the field out keeps the earlier choice, while null stays in the map and
  // matches no rate.
  onProductSaved(cloud, (id, body) => "tax_rate_id" in body && rateIds.set(id, body.tax_rate_id))

  addFields<NormalizedProduct>(cloud, PRODUCT_READS, ({ id, parent_id, prices }) => {
    const chosen = RATES.find((rate) => rate.id === rateIds.get(parent_id ?? id))
    // No rate counts as 0 %, so the tax is 0. Prices include their tax: 11,900 at 19 % holds
    // 11,900 × 19 / 119 = 1,900.
    const rate = chosen?.rate ?? 0
    return {
      tax_rate_id: chosen?.id ?? null,
      prices: prices.map((level) => ({
        ...level,
        iva_percentage: rate,
        tax_amount: roundMoney(new Decimal(level.sale_price).times(rate).div(100 + rate)),
      })),
    }
  })
  return { rateIds }
}
