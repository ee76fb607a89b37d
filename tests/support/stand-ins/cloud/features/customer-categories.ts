/*
 * Keeps customer categories and each customer's choice in memory, beside the customer records
 * themselves. Saving a customer stores the choice, and customer reads look the category up again
 * from its id.
 */
import { z } from "zod"
import type { CustomerCategory, CustomerRecord } from "../../../../../common/access/customers.ts"
import { Refusal } from "../../refusal.ts"
import { addFields, CUSTOMER_READS, onCustomerSaved } from "../added-fields.ts"
import type { Cloud } from "../cloud.ts"
import { strictly } from "../request.ts"

/** The groups into which a business puts its customers. */
export default function customerCategories(cloud: Cloud) {
  const categories: CustomerCategory[] = []
  /** The category's id by customer. */
  const chosen = new Map<number, number | null>()

  const add = (name: string) => {
    // Names are compared exactly, so "Vecino" and "vecino" can both exist.
    if (categories.some((each) => each.name === name))
      throw new Refusal(409, "Ya existe una categoría con ese nombre")
    // Counting up gives unique ids only as long as no category is removed.
    const category = { id: categories.length + 1, name }
    categories.push(category)
    return category
  }

  cloud.route("GET /customer-categories", () => categories)
  cloud.route(
    "POST /customer-categories",
    ({ body }) => add(strictly(body, { name: z.string().min(1) }).name),
    { status: 201 },
  )

  onCustomerSaved(cloud, { category_id: z.number().nullable() }, (id, { category_id }) => {
    // A save without the field keeps the old choice, while null clears it.
    if (category_id !== undefined) chosen.set(id, category_id)
  })
  addFields<CustomerRecord>(cloud, CUSTOMER_READS, ({ id }) => {
    const category = categories.find((each) => each.id === chosen.get(id)) ?? null
    return { category_id: category?.id ?? null, category }
  })

  // A second call of `addSamples` throws, as "Mayorista" is then taken.
  return { categories, chosen, addSamples: () => void ["Mayorista", "Redes sociales", "Vecino"].map(add) }
}
